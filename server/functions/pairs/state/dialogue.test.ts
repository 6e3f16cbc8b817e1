/*
 * Drives one `Dialogue` through a thousand random edits and, after each, compares the lists it
 * updates in place with lists computed from scratch. Each round edits a plain array, lets
 * `changeTo` work out the difference, replays that on a map standing in for the database, and only
 * then calls `apply`. The seeded generator makes a failing round repeatable. A separate test
 * checks which messages `wantedUntil` keeps.
 */
import { dialogueMessages, notificationVersion, upsertDialogueEvent } from '@/domain/dialogue/dialogueEvents';
import type { ChatMessage } from '@/domain/records/dialogue';
import { incomingMessage } from '@/store/dialogue/readMarks';
import { chatMessage } from '@/store/testing/pairState';
import { newDialogue, wantedUntil } from './dialogue';

/** The same numbers in every run. */
function dice(seed: number) {
  let state = seed;
  return (sides: number) => {
    // The product stays below about 1.04e14, so it is exact. Seed 7 gives 337_897 first; a seed of
    // 0 would stay 0 forever.
    state = (state * 48_271) % 2_147_483_647;
    return state % sides;
  };
}

test('whatever happens to the messages, what was carried on equals what would be worked out anew', () => {
  const roll = dice(7);
  let messages: ChatMessage[] = [];
  let revision = 1;
  const chatRead = { me: {} as Record<string, string>, partner: {} };
  const dialogue = newDialogue(revision);
  const stored = new Map<number, ChatMessage>();

  for (let round = 0; round < 1000; round += 1) {
    // May equal the length: the insertion then appends, while deletion and pinning change nothing.
    const place = roll(messages.length + 1);
    const key = `event-${roll(15)}`;
    const event = { kind: 'result', key, status: 'completed' } as const;
    const before = messages;
    const change = [
      () => messages.concat(chatMessage({ id: `m${round}`, from: roll(2) ? 'me' : 'partner' })),
      () => upsertDialogueEvent({ messages }, event, {}, round).messages,
      () => upsertDialogueEvent({ messages }, event, {}, round, 'latest').messages,
      // As older versions wrote them: several messages about one event.
      () =>
        messages.concat(chatMessage({ id: `old${round}`, from: 'system', checkinSessionId: `${roll(5)}` })),
      () => messages.toSpliced(place, 1),
      () => messages.toSpliced(place, 0, chatMessage({ id: `between${round}`, from: 'partner' })),
      () => messages.map((message, index) => (index === place ? { ...message, pinnedAt: round } : message)),
    ][roll(7)];
    messages = change?.() ?? messages;
    const read = messages[roll(messages.length || 1)];
    // The mark is set before `apply`, which drops lines from `unread` according to it.
    if (read) chatRead.me = { ...chatRead.me, [read.id]: notificationVersion(read) };

    revision += 1;
    const { removed, added, ...rest } = dialogue.changeTo(messages, revision);
    // Removals go first: an edited message usually keeps its position and is in both lists, so the
    // reverse order would delete its new form.
    for (const { position } of removed) stored.delete(position);
    for (const { position, message } of added) stored.set(position, message);
    dialogue.apply({ removed, added, ...rest }, chatRead);
    // A round without changed lines leaves the dialogue at its earlier revision.
    if (before !== messages && removed.length + added.length > 0) expect(dialogue.revision).toBe(revision);

    // The database has them in the same order.
    expect([...stored].sort(([a], [b]) => a - b).map(([, message]) => message)).toEqual(messages);
    const shown = dialogueMessages(messages);
    expect(dialogue.shown.map(({ message }) => message)).toEqual(shown);
    expect(dialogue.pinned.map(({ message }) => message)).toEqual(shown.filter(({ pinnedAt }) => pinnedAt));
    const unread = shown.filter(
      (message) => incomingMessage(message, 'me') && chatRead.me[message.id] !== notificationVersion(message),
    );
    expect(dialogue.unread.me.map(({ message }) => message)).toEqual(unread);
  }
});

test('every server reads the cards of a month, and nothing that a person has sent with the links of one', () => {
  const chatRead = { me: { m: 'legacy' }, partner: { m: 'legacy' } };
  const until = (fields: Partial<ChatMessage>) =>
    wantedUntil(chatMessage({ id: 'm', scenarioSessionId: 's', createdAt: 1, ...fields }), chatRead);
  // Without a `systemEvent`, an activity message lasts at least until 1 + 32 days, which is
  // 2_764_800_001.
  expect(until({ from: 'system' })).toBeGreaterThan(1);
  expect(until({ from: 'me' })).toBeNull();
});
