/*
 * Checks `lateAnswer` against a table of cases, each pairing one action with the sessions as the
 * server holds them afterwards. A row ends with the pattern its notice must match, or with
 * `undefined` when the action was in time. Whether a note is expected follows from that pattern,
 * so a row needs no column for it.
 */
import type { ScenarioSession } from '@/domain/records/sessions';
import type { StoreAction } from '@/store/actions';
import { lateAnswer } from './arrivedAnswer';

/**
 * The ids match the defaults in `session`, so a case misses its session only by overriding them or
 * by passing no sessions.
 */
const place = { id: 's', cardId: 'c', person: 'me' } as const;
const given: StoreAction = { type: 'SCENARIO_ANSWER', ...place, answer: 'К морю' };
const deleted: StoreAction = { type: 'MESSAGE_DELETE', id: 'card', withdraws: place };

type Answers = { me?: string; partner?: string };
/**
 * `fields` is spread last, so a case can replace the id or the cards. The shorthand `{ c }` files
 * the answers under the card's id.
 */
const session = (c: Answers, fields: Partial<ScenarioSession> = {}): ScenarioSession => ({
  ...{ id: 's', gameId: 'g', title: '', createdAt: 1, index: 0, activityKind: 'question' },
  ...{ cards: [{ id: 'c', prompt: 'Куда поедем?' }], answers: { c } },
  ...fields,
});
const both = { me: 'В лес', partner: 'В горы' };
/**
 * «К морю» is one of the options here, not the person's own words, so the same late answer yields
 * a notice but no note.
 */
const choice = [{ id: 'c', prompt: 'Куда поедем?', options: ['К морю', 'В лес'] }];

test.each<[string, StoreAction, ScenarioSession[], RegExp | undefined]>([
  ['has arrived', given, [session({ me: 'К морю' })], undefined],
  [
    'has arrived where the partner waited',
    given,
    [session({ ...both, me: 'К морю' }, { id: 'his', endedAt: 2 }), session({})],
    undefined,
  ],
  ['was reworded when the answers were open', given, [session(both)], /сохранена в заметках/],
  ['so in another session', given, [session(both, { id: 'his', endedAt: 2 }), session({})], /в заметках/],
  [
    'was chosen anew when they were open',
    given,
    [session(both, { cards: choice })],
    /^Ответы уже открылись, твой/,
  ],
  ['was given to what the partner had skipped', given, [session({}, { endedAt: 2 })], /в заметках/],
  [
    'was reworded too late, into what they had said another time',
    given,
    [session({ ...both, me: 'К морю' }, { id: 'earlier', createdAt: 0, endedAt: 0.5 }), session(both)],
    /сохранена в заметках/,
  ],
  ['was given otherwise on another phone', given, [session({ me: 'В лес' })], /^Ответ не сохранился/],
  ['was given to what the server refused', given, [], /^Ответ не сохранился/],
  ['was deleted in time', deleted, [session({})], undefined],
  ['was deleted when the answers were open', deleted, [session(both)], /сообщение осталось/],
])('an answer that %s', (_, action, scenarioSessions, notice) => {
  const late = lateAnswer({ scenarioSessions }, action);
  if (notice) expect(late?.notice).toMatch(notice);
  else expect(late).toBeUndefined();
  // The notice promises a note.
  expect(Boolean(late?.left)).toBe(/в заметках/.test(late?.notice ?? ''));
});
