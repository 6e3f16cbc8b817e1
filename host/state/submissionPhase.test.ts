/*
 * Checks what is told about one answer, `target`, by comparing it with a confirmed state and the
 * outbox. The helpers build these two and join them into a `Sync`, from which the phase is worked
 * out. The last test is about the form of the answer instead: a local photo address has to become
 * the uploaded one before answers can be compared.
 */
import type { OutboxItem } from '@/cloud/outbox/outboxItems';
import { encodeMediaAnswer } from '@/domain/activities/answers';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { pairState } from '@/store/testing/pairState';
import type { Fate } from '@/ui/sync/fate';
import type { Sync } from '@/ui/sync/syncContext';
import {
  activitySubmissionAccepted,
  activitySubmissionPhase,
  canonicalActivityAnswer,
} from './submissionPhase';

const target = { sessionId: 's', cardId: 'c', person: 'me', answer: 'да' } as const;

/**
 * Without an answer the session has no entry for the card at all. `skipped` marks the step as
 * skipped and leaves the answer in place.
 */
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

const item = (): OutboxItem => ({
  id: 'answer',
  action: { type: 'SCENARIO_ANSWER', id: 's', cardId: 'c', person: 'me', answer: 'да' },
});

/**
 * The beginning of the session that the answer belongs to, with an error from sending it.
 */
const start = (error: string): OutboxItem => ({
  id: 'start',
  action: { type: 'SCENARIO_START', session: confirmed().scenarioSessions[0] as ScenarioSession },
  error,
});

const of = (state: PairState, items: OutboxItem[] = []): Sync => ({
  confirmedState: state,
  items,
  status: { phase: 'sending', pending: items.length },
  retry: async () => {},
});

// The answer sought is «да». A skip outweighs it even when it is there. With «нет» confirmed, the
// outbox decides: while «да» waits it is being saved, and without it another answer has won. A
// refused beginning also refuses the answer behind it, which has no error of its own.
test.each<[string, Sync, Fate]>([
  ['stands confirmed', of(confirmed('да')), 'saved'],
  ['was skipped after all', of(confirmed('да', true)), 'overtaken'],
  ['takes the place of another', of(confirmed('нет'), [item()]), 'saving'],
  ['follows a refused beginning', of(confirmed(), [start('TOO_LARGE'), item()]), 'refused'],
  ['gave way to another', of(confirmed('нет')), 'overtaken'],
])('an answer that %s', (_name, sync, fate) => {
  expect(activitySubmissionPhase(target, sync)).toBe(fate);
});

test('an answer is accepted when the person who gave it has it', () => {
  expect(activitySubmissionAccepted(target, confirmed('да'))).toBe(true);
  // The same answer in the state of the other person doesn't count.
  expect(activitySubmissionAccepted(target, { ...confirmed('да'), activePerson: 'partner' })).toBe(false);
  expect(activitySubmissionAccepted(target, confirmed('да', true))).toBe(false);
});

test('a photo is compared by the address that it was uploaded to', async () => {
  const photo = { kind: 'photo', uri: 'file:///a.jpg', mimeType: 'image/jpeg', caption: 'мы' } as const;
  const remote = 'brenta-file:remote/1';
  const uploaded = encodeMediaAnswer({ ...photo, uri: remote });
  const find = jest.fn(async (uri: string) => (uri === photo.uri ? remote : null));
  expect(await canonicalActivityAnswer(encodeMediaAnswer(photo), find)).toBe(uploaded);
  // No uploaded address is known for this file, so the answer comes back as it was, with its local
  // address.
  const unknown = encodeMediaAnswer({ ...photo, uri: 'file:///b.jpg' });
  expect(await canonicalActivityAnswer(unknown, find)).toBe(unknown);
  // Forgets the two lookups above, so that the last check speaks only of plain words and of a
  // photo that already has its remote address.
  find.mockClear();
  for (const answer of ['просто слова', uploaded])
    expect(await canonicalActivityAnswer(answer, find)).toBe(answer);
  expect(find).not.toHaveBeenCalled();
});
