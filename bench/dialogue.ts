import type { ChatMessage, ReadMarks } from '../domain/records/dialogue';
import type { PairState } from '../domain/records/pairState';
import type { ScenarioSession } from '../domain/records/sessions';
import type { StoreAction } from '../store/actions';
import { visibleChatMessages } from '../store/dialogue/visibleMessages';
import { reducer } from '../store/reducer';
import { pairState } from '../store/testing/pairState';

/**
 * Years of a couple that writes a lot. With more than 16,000 messages their list is too long for V8's heap of
 * young objects: then the figures tell how fast the machine hands out fresh memory, and not what we do.
 */
const MESSAGES = 15_000;
const MINUTE = 60_000;

function longDialogue(now: number): PairState {
  const messages = Array.from({ length: MESSAGES }, (_, index): ChatMessage => {
    const createdAt = now - (MESSAGES - index) * MINUTE;
    const id = `${createdAt}-${index.toString(36).padStart(5, '0')}`;
    const from = index % 2 ? 'me' : 'partner';
    const message: ChatMessage = {
      id,
      from,
      text: `Буду через ${index} минут, не скучай`,
      time: '12:00',
      createdAt,
    };
    if (index % 10 === 0) message.reactions = { me: ['❤️'] };
    if (index % 12 > 0) return message;
    const systemEvent = { kind: 'result', key: id, updatedAt: createdAt, revision: 1 } as const;
    return { ...message, from: 'system', systemEvent, actor: 'partner', scenarioSessionId: id };
  });
  const scenarioSessions = messages.flatMap(({ scenarioSessionId: id }): ScenarioSession | [] => {
    const cards = [{ id: 'card', prompt: 'Чай или кофе?' }];
    const answers = { card: { me: 'Чай', partner: 'Кофе' } };
    const session = { gameId: 'question', title: '', activityKind: 'question', createdAt: now } as const;
    return id ? { ...session, id, cards, index: 0, answers } : [];
  });
  const read: ReadMarks = Object.fromEntries(messages.map(({ id }) => [id, 'legacy']));
  const rewardCounts = { 'ruby:v1': 1, 'pair:activity-series:v1': 1 };
  return pairState({ messages, scenarioSessions, chatRead: { me: read, partner: read }, rewardCounts });
}

const send = (id: number, now: number): StoreAction => ({
  type: 'MESSAGE',
  message: { id: `${now}-${id}`, from: 'me', text: 'Уже бегу', time: '12:00' },
  now,
});

/** Nobody who types may feel how long the dialogue is. */
export function run(): Array<{ name: string; ratio: number; limit: number }> {
  const now = Date.now();
  const json = JSON.stringify(longDialogue(now));
  const times = { parse: [] as number[], one: [] as number[], hundred: [] as number[], show: [] as number[] };
  const measure = (list: number[], work: () => void) => {
    const start = performance.now();
    work();
    list.push(performance.now() - start);
  };
  // In turns, so that a busy machine slows all of them down alike.
  for (let round = 0; round < 15; round += 1) {
    measure(times.parse, () => JSON.parse(json));
    const state: PairState = JSON.parse(json);
    for (let id = 0; id < 10; id += 1) measure(times.one, () => reducer(state, send(id, now)));
    measure(times.hundred, () => {
      let current = state;
      for (let id = 0; id < 100; id += 1) current = reducer(current, send(id, now));
    });
    measure(times.show, () => visibleChatMessages(state));
  }
  const ratio = (list: number[]) => median(list) / median(times.parse);
  return [
    { name: 'sending a message / reading a long dialogue', ratio: ratio(times.one), limit: 0.01 },
    { name: 'replaying 100 messages / reading a long dialogue', ratio: ratio(times.hundred), limit: 1 },
    { name: 'showing a long dialogue / reading it', ratio: ratio(times.show), limit: 2 },
  ];
}

function median(times: number[]): number {
  return times.sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? 0;
}
