import type { OutboxItem, SyncPhase } from '@/cloud/outbox/outboxItems';
import { encodeMediaAnswer } from '@/domain/activities/answers';
import type { ScenarioSession } from '@/domain/records/sessions';
import { pairState } from '@/store/testing/pairState';
import {
  activitySubmissionAccepted,
  activitySubmissionPhase,
  canonicalActivityAnswer,
} from './submissionPhase';

const target = { sessionId: 's', cardId: 'c', person: 'me', answer: 'да' } as const;

const confirmed = (answer?: string, skipped = false) =>
  pairState({
    scenarioSessions: [
      {
        id: 's',
        gameId: 'g',
        title: '',
        createdAt: 0,
        cards: [],
        index: 0,
        answers: answer ? { c: { me: answer } } : {},
        ...(skipped && { skippedSteps: { c: ['me'] } }),
      } satisfies ScenarioSession,
    ],
  });

const item = (error?: string, answer = 'да'): OutboxItem => ({
  id: answer,
  action: { type: 'SCENARIO_ANSWER', id: 's', cardId: 'c', person: 'me', answer },
  error,
});

type Case = {
  expected: string;
  state?: ReturnType<typeof confirmed>;
  items?: OutboxItem[];
  phase?: SyncPhase;
  failed?: boolean;
  seen?: boolean;
};

test.each<[string, Case]>([
  ['stands confirmed, whatever failed', { state: confirmed('да'), failed: true, expected: 'saved' }],
  ['was skipped after all', { state: confirmed('да', true), expected: 'saving' }],
  ['waits its turn', { items: [item()], phase: 'sending', expected: 'saving' }],
  ['waits without a connection', { items: [item()], phase: 'offline', expected: 'error' }],
  ['was refused', { items: [item('ACTION_REJECTED')], expected: 'error' }],
  ['waits behind one that was refused', { items: [item('TOO_LARGE', 'нет'), item()], expected: 'error' }],
  ['is on its way from the outbox to the state', { seen: true, state: confirmed(), expected: 'saving' }],
  ['gave way to another', { seen: true, state: confirmed('нет'), expected: 'error' }],
  ['has not been sent yet, over an old one', { state: confirmed('нет'), expected: 'saving' }],
])('an answer that %s', (_name, { expected, state, items = [], phase = 'ready', failed, seen }) => {
  expect(activitySubmissionPhase(target, state, items, { phase }, failed, seen)).toBe(expected);
});

test('an answer is accepted when the person who gave it has it', () => {
  expect(activitySubmissionAccepted(target, confirmed('да'))).toBe(true);
  expect(activitySubmissionAccepted(target, { ...confirmed('да'), activePerson: 'partner' })).toBe(false);
  expect(activitySubmissionAccepted(target, confirmed('да', true))).toBe(false);
});

test('a photo is compared by the address that it was uploaded to', async () => {
  const photo = { kind: 'photo', uri: 'file:///a.jpg', mimeType: 'image/jpeg', caption: 'мы' } as const;
  const remote = 'brenta-file:remote/1';
  const uploaded = encodeMediaAnswer({ ...photo, uri: remote });
  const find = jest.fn(async (uri: string) => (uri === photo.uri ? remote : null));
  expect(await canonicalActivityAnswer(encodeMediaAnswer(photo), find)).toBe(uploaded);
  const unknown = encodeMediaAnswer({ ...photo, uri: 'file:///b.jpg' });
  expect(await canonicalActivityAnswer(unknown, find)).toBe(unknown);
  find.mockClear();
  for (const answer of ['просто слова', uploaded])
    expect(await canonicalActivityAnswer(answer, find)).toBe(answer);
  expect(find).not.toHaveBeenCalled();
});
