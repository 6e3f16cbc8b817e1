/*
 * Checks how system events are written into the dialogue, which messages it then shows, and which
 * suggestions count as dismissed. The write tests start from one shared pair of states and pass
 * fixed moments, so clock texts and revisions come out exact. Two small builders fill in the
 * fields that a case doesn't care about. The later tests go from a single message, through the
 * choice between several messages about one event, to the keys under which suggestions are
 * dismissed.
 */
import { withTimeZone } from '@/domain/base/localTime';
import { catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import type { ChatMessage, SystemEvent } from '@/domain/records/dialogue';
import {
  dialogueMessages,
  isDialogueEvent,
  isSuggestionDismissed,
  normalizeDismissedSuggestions,
  notificationVersion,
  suggestionMessageKey,
  upsertDialogueEvent,
} from './dialogueEvents';
import { dialogueEventKey } from './messages';

/**
 * The sender has to be the application by default: `isDialogueEvent` lets whatever a person writes
 * through before it looks at the kind of card.
 */
const system = (fields: Partial<ChatMessage>): ChatMessage => ({
  id: 'm',
  from: 'system',
  text: '',
  time: '10:00',
  ...fields,
});
const event = (key: string, fields: Partial<SystemEvent> = {}): SystemEvent => ({
  kind: 'invitation',
  key,
  status: 'pending',
  updatedAt: 0,
  revision: 1,
  ...fields,
});

// The clock text depends on the time zone. In Moscow, at UTC+3, `first` reads 09:05 and `later`
// reads 10:05.
describe('writing an event', () => {
  const first = Date.parse('2026-05-20T06:05:00Z');
  const later = first + 3_600_000;
  const pending = { kind: 'invitation', key: 'daily-answer:2026-05-20', status: 'pending' } as const;
  // Spreading `pending` keeps the key, and the key is what makes the second write find the message
  // of the first.
  const completed = { ...pending, kind: 'result', status: 'completed' } as const;
  const write = (...args: Parameters<typeof upsertDialogueEvent>) =>
    withTimeZone('Europe/Moscow', () => upsertDialogueEvent(...args));
  // Built once and used by several tests, so a write that changed its list in place would disturb
  // the others.
  const once = write({ messages: [] }, pending, { text: 'Ждём', notificationFor: 'partner' }, first);
  const followed = { messages: [...once.messages, system({ id: 'other', from: 'me' })] };

  test('again changes its message in place and makes it new', () => {
    // The text is replaced and the order kept. `time` and `createdAt` stay those of the first
    // write, because the found message is spread over the new stamps; only `updatedAt` moves on.
    // `toEqual` passes over properties that are undefined, so `notificationFor` needs no mention.
    const twice = write(followed, completed, { text: 'Готово', notificationFor: undefined }, later);
    expect(twice.messages.map(({ id }) => id)).toEqual([pending.key, 'other']);
    expect(twice.messages[0]).toEqual({
      id: pending.key,
      from: 'system',
      text: 'Готово',
      time: '09:05',
      createdAt: first,
      eventKind: 'activity',
      systemEvent: { ...completed, updatedAt: later, revision: 2 },
    });
    // The revision grows from 1 to 2, which makes a read message count as unread. That `once`
    // still gives 1 shows that the second write left the earlier state alone.
    expect([once, twice].map(({ messages: [message] }) => message && notificationVersion(message))).toEqual([
      'event:1',
      'event:2',
    ]);
  });

  // The event gets a longer id, since its key is taken. The second write must still find it by the
  // event's key: there are two messages at the end, not three, and the person's text is untouched.
  test('leaves alone whoever has taken its key as an id', () => {
    const taken = { messages: [system({ id: pending.key, from: 'me', text: 'Я первый' })] };
    const { messages } = write(write(taken, pending, {}, first), completed, {}, later);
    expect(messages).toMatchObject([{ text: 'Я первый' }, { systemEvent: { ...completed, revision: 2 } }]);
    expect(messages[1]?.id).not.toBe(pending.key);
  });

  test('as the latest moves it to the end with the new time', () => {
    const { messages } = write(followed, completed, {}, later, 'latest');
    expect(messages.map(({ id, time }) => [id, time])).toEqual([
      ['other', '10:00'],
      [pending.key, '10:05'],
    ]);
  });

  // A message without `systemEvent` is matched by its session and step. It keeps its id and
  // creation time, and its count of revisions starts at 1.
  test('finds its older message by what that links to', () => {
    const older = system({ id: 'old', scenarioSessionId: 's', scenarioStepId: 'c', createdAt: 1 });
    const { messages } = write({ messages: [older] }, { ...pending, key: 'scenario:s:c' }, {}, later);
    expect(messages).toMatchObject([{ id: 'old', createdAt: 1, systemEvent: { revision: 1 } }]);
  });

  // Here `fields` replaces the sender. What a person said earlier is not overwritten, even under
  // the same key.
  test('from a person adds a message each time', () => {
    const mood = { kind: 'mood', key: 'mood-change:1' } as const;
    const said = write({ messages: [] }, mood, { from: 'me' }, first);
    expect(write(said, mood, { from: 'me' }, later).messages).toHaveLength(2);
  });
});

test('a session without steps has one key, which no step has', () => {
  const keys = [{}, { scenarioStepId: 'a' }].map((fields) =>
    dialogueEventKey(system({ scenarioSessionId: 's', ...fields })),
  );
  expect(keys).toEqual(['scenario:s', 'scenario:s:a']);
});

/**
 * Both ids are looked up in the catalogue, so the cases depend only on whether a material has a
 * date.
 */
const gameId = catalogueMaterials.find((material) => !material.date)?.id ?? '';
const dateId = catalogueMaterials.find((material) => material.date)?.id ?? '';
const invitation = { title: '', by: 'me', status: 'accepted' } as const;

// Each row holds a name, the expected answer and the fields that decide it. Some differ in one
// detail: a result is hidden with `gameId` alone, but with a session it counts as a step and
// shows. The capitals in the moved plan check that the search ignores case.
test.each<[string, boolean, Partial<ChatMessage>]>([
  ['a forwarded event', true, { forwardedFrom: { from: 'system', time: '' }, eventKind: 'note' }],
  ['a note', false, { eventKind: 'note', systemEvent: event('note') }],
  ['a table game that waits', true, { systemEvent: event('table-game:1') }],
  ['a table game that was accepted', false, { systemEvent: event('table-game:1', { status: 'accepted' }) }],
  ['an old call to noughts and crosses', true, { tableInvitation: { owner: 'me' }, gameId: 'tic-tac-toe' }],
  ['a guess game', false, { systemEvent: event('guess-game:1') }],
  ['an open call to an activity', true, { invitation: { ...invitation, gameId, status: 'open' } }],
  ['an accepted call to an activity', false, { invitation: { ...invitation, gameId } }],
  ['an accepted call to a date', true, { invitation: { ...invitation, gameId: dateId } }],
  ['the result of an activity', false, { gameId, systemEvent: event('x', { kind: 'result' }) }],
  [
    'the result of a question',
    true,
    { gameId, scenarioSessionId: 's', systemEvent: event('x', { kind: 'result' }) },
  ],
  ['an answer of one', false, { questionAnswer: { question: '', answers: [{ name: '', text: '' }] } }],
  ['a reminder', true, { scheduledEventId: 'e' }],
  ['a plan that was moved', true, { eventKind: 'calendar', text: 'Ужин ПЕРЕНЕСЁН' }],
  ['another line on a plan', false, { eventKind: 'calendar', text: 'Ужин скоро' }],
])('whether the dialogue shows %s: %s', (_, shown, fields) => {
  expect(isDialogueEvent(system(fields))).toBe(shown);
});

// A reveal ranks 2 and beats the later question, which ranks 1. Equal ranks go to the later
// message, hence "two". The event about the invitation ranks 1001 and wins, but wishes are hidden,
// and the open invitation doesn't come back in its place.
test('of the messages about one event the dialogue shows the best, or none when that is hidden', () => {
  const step = { scenarioSessionId: 's', scenarioStepId: 'c' };
  const old = { invitation: { ...invitation, status: 'open' as const } };
  const messages = [
    system({ id: 'revealed', ...step, scenarioReveal: true }),
    system({ id: 'asked', ...step }),
    system({ id: 'one', scenarioSessionId: 't' }),
    system({ id: 'two', scenarioSessionId: 't' }),
    system({ id: 'game', ...old }),
    system({ id: 'over', systemEvent: event('invite:game', { kind: 'wishes' }) }),
    system({ id: 'spoken', from: 'me' }),
  ];
  expect(dialogueMessages(messages).map(({ id }) => id)).toEqual(['revealed', 'two', 'spoken']);
});

test('dismissed suggestions', () => {
  // Duplicates, empty keys, other types and unknown persons are dropped. A key of 2000 characters
  // is just too long, as the length must stay below that.
  const stored = { me: ['a', 'a', '', 5, 'x'.repeat(2000), 'b'], other: ['c'] };
  const dismissedSuggestions = normalizeDismissedSuggestions(stored);
  expect(dismissedSuggestions).toEqual({ me: ['a', 'b'], partner: [] });
  expect(normalizeDismissedSuggestions('a')).toEqual({ me: [], partner: [] });
  expect(isSuggestionDismissed({ activePerson: 'me', dismissedSuggestions }, 'b')).toBe(true);
  expect(isSuggestionDismissed({ activePerson: 'partner', dismissedSuggestions }, 'b')).toBe(false);
  expect(isSuggestionDismissed({ activePerson: 'me' }, 'b')).toBe(false);
  // With several links the first check decides, so the mood prompt goes before the reminder. A
  // reminder's key is built from the id of the message, "m", and not from that of the event.
  expect(suggestionMessageKey(system({ moodPromptDay: '2026-05-20', scheduledEventId: 'e' }))).toBe(
    'mood-prompt:2026-05-20',
  );
  expect(suggestionMessageKey(system({ scheduledEventId: 'e' }))).toBe('scheduled-suggestion:m');
});
