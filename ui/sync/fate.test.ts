/*
 * Checks what is said to have become of a message, an answer or a deletion, from the outbox and
 * the confirmed state together. The first tables follow one message through `fateOf` and
 * `refusalOf`, and `deliveryOf` is tried with actions of other types that also bring a message.
 * The later ones turn to `deleting`: first when the outbox is empty and the server's state
 * decides, then when the action and its deletion both still wait without a connection.
 */
import type { OutboxItem, SyncPhase } from '@/cloud/outbox/outboxItems';
import { aloneMessageId } from '@/domain/activities/adultSubjects';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import type { Wish } from '@/domain/records/wishes';
import { savedMomentId } from '@/domain/space/savedMomentId';
import type { StoreAction } from '@/store/actions';
import { emptyState } from '@/store/emptyState';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { wishCardId } from '@/store/wishes/wishReducer';
import { deleting, type Fate, fateOf, refusalOf } from './fate';
import { deliveryOf } from './syncContext';

const message = chatMessage({ id: 'm' });
/**
 * `isConfirmed` ignores its second argument, so the message counts as saved as soon as the
 * server's state has it, even if its action still waits.
 */
const deed = {
  isIn: (action: StoreAction) => action.type === 'MESSAGE' && action.message.id === 'm',
  isConfirmed: ({ messages }: PairState) => messages.some(({ id }) => id === 'm'),
};
/**
 * Without an `id` in `fields` the message stays `m`, the one that `deed` looks for. The item's own
 * id is made of the error and that field, which keeps the items within a row apart.
 */
const sent = (error?: string, fields: Partial<ChatMessage> = {}): OutboxItem => ({
  id: `${error} ${fields.id}`,
  action: { type: 'MESSAGE', message: { ...message, ...fields } },
  error,
});
const quoted = { id: 'quoted' };
/**
 * A quote and a passed-on photo both point at the message `quoted`, but only the second depends on
 * it: it can't go if that message was refused, while a quote still can.
 */
const quoting = { replyTo: { id: 'quoted' } } as Partial<ChatMessage>;
const passedOn = { momentId: 'message-moment:quoted' };

// The order of the items matters, because the last match counts. With a refused `m` followed by a
// new `m`, the refused one is left out and the fate is "saving".
test.each<[string, Fate, OutboxItem[], SyncPhase?, PairState?]>([
  [
    'the server has it, whatever else waits',
    'saved',
    [sent('TOO_LARGE')],
    'blocked',
    pairState({ messages: [message] }),
  ],
  ['it is on its way', 'saving', [sent()]],
  ['there is no connection', 'waiting', [sent()], 'offline'],
  ['it was refused, and then the connection went', 'refused', [sent('TOO_LARGE')], 'offline'],
  ['it passes on what was refused', 'refused', [sent('TOO_LARGE', quoted), sent(undefined, passedOn)]],
  ['it quotes what was refused', 'saving', [sent('TOO_LARGE', quoted), sent(undefined, quoting)]],
  ['something else was refused', 'saving', [sent('TOO_LARGE', quoted), sent()]],
  ['it takes the place of a refused version', 'saving', [sent('TOO_LARGE'), sent()]],
  ['it has left the outbox, and is not there', 'overtaken', [sent(undefined, quoted)]],
])('%s: %s', (_, fate, items, phase = 'sending', confirmedState = emptyState) => {
  const sync = { confirmedState, items, status: { phase, pending: items.length }, retry: async () => {} };
  expect(fateOf(deed, sync)).toBe(fate);
  // A refusal is found from the outbox alone. In the first row it is therefore still reported,
  // although `fateOf` has already answered "saved" from the confirmed state.
  expect(refusalOf(deed, items)).toBe(fate === 'refused' || fate === 'saved' ? 'TOO_LARGE' : undefined);
});

test('while an attempt looks whether the connection is back, what was done still waits for it', () => {
  // The phase is the same as for a message on its way. `recovering` alone turns "saving" into
  // "waiting".
  const status = { phase: 'sending', pending: 1, recovering: true } as const;
  const sync = { confirmedState: emptyState, items: [sent()], status, retry: async () => {} };
  expect(fateOf(deed, sync)).toBe('waiting');
});

const card = { id: 's', cardId: 'c', person: 'me', answer: 'Чай' } as const;
const photos = [{ id: 'p', uri: 'file:///sea.jpg' }];
const wish = { id: 'w', title: 'Море' } as Wish;

test.each<[string, string, StoreAction]>([
  ['what was written to the partner alone', aloneMessageId('s'), { type: 'SCENARIO_ANSWER', ...card }],
  ['the photo of a moment', 'p', { type: 'MOMENTS_CAPTURE', person: 'me', photos }],
  ['the card of a new wish', wishCardId('w'), { type: 'WISH_SAVE', wish }],
])('%s is on its way until the server has its message', (_, id, action) => {
  // The same item stays in the outbox in both checks. Only the arrival of a message with this id
  // in the confirmed state ends the delivery.
  const sync = { items: [{ id: '1', action }], status: { phase: 'offline', pending: 1 } as const };
  const retry = async () => {};
  expect(deliveryOf({ ...sync, retry, confirmedState: emptyState }, id)?.action).toBe(action);
  const arrived = pairState({ messages: [chatMessage({ id })] });
  expect(deliveryOf({ ...sync, retry, confirmedState: arrived }, id)).toBeUndefined();
});

// The message `m` is still in the confirmed state in both rows, yet the first is "saved": with
// `withdraws`, what counts is whether my answer is gone from the session, not whether the message
// is.
test.each<[Fate, object]>([
  ['saved', { partner: 'Кофе' }],
  ['overtaken', { me: 'Чай', partner: 'Кофе' }],
])('an answer is deleted, and the card is there with the answer of the partner: %s', (fate, answers) => {
  const cards = [{ id: 'c', prompt: 'Кофе или чай?' }];
  const session = { id: 's', gameId: 'g', title: '', createdAt: 1, index: 0, cards, answers: { c: answers } };
  const confirmedState = pairState({ messages: [message], scenarioSessions: [session] });
  const sync = {
    confirmedState,
    items: [],
    status: { phase: 'ready', pending: 0 },
    retry: async () => {},
  } as const;
  const deletion = { type: 'MESSAGE_DELETE', id: message.id, withdraws: card } as const;
  expect(fateOf(deleting(deletion), sync)).toBe(fate);
});

const moment = { kind: 'own', id: 'day' } as const;
const note = { id: 'n', title: 'Список', text: '', color: '' };
const words: Made = [
  { type: 'MESSAGE', message },
  { type: 'MESSAGE_DELETE', id: 'm' },
];

type Made = [StoreAction, Parameters<typeof deleting>[0]];

// The deletion itself still waits in each row, so "saved" can come only from `isDoneHere`. That
// needs a record which the server lacks and an action that has never left the phone. An attempt
// (`tried`) may have reached the server, so the deletion must wait, unless the attempt ended in a
// refusal.
test.each<[string, Fate, Made, Partial<OutboxItem>?, PairState?]>([
  ['a message', 'saved', words],
  ['a message that may have left', 'waiting', words, { tried: true }],
  ['a message that was refused', 'saved', words, { tried: true, error: 'TOO_LARGE' }],
  [
    'a photo',
    'saved',
    [
      { type: 'MESSAGE', message: { ...message, imageUri: 'file:///sea.jpg' } },
      { type: 'MEMORY_DELETE', id: 'message-moment:m' },
    ],
  ],
  [
    'an answer',
    'saved',
    [
      { type: 'SCENARIO_ANSWER', ...card },
      { type: 'MESSAGE_DELETE', id: 'scenario:s:c', withdraws: card },
    ],
  ],
  [
    'a moment',
    'saved',
    [
      { type: 'MOMENT_SAVE', source: moment, photos },
      { type: 'MOMENT_DELETE', id: savedMomentId(moment) },
    ],
  ],
  [
    'a wish',
    'saved',
    [
      { type: 'WISH_SAVE', wish },
      { type: 'WISH_DELETE', id: 'w' },
    ],
  ],
  [
    'a note',
    'saved',
    [
      { type: 'NOTE_SAVE', note },
      { type: 'NOTE_DELETE', id: 'n' },
    ],
  ],
  [
    'a change of a note that the partner has',
    'waiting',
    [
      { type: 'NOTE_SAVE', note },
      { type: 'NOTE_DELETE', id: 'n' },
    ],
    {},
    pairState({ notes: [note] }),
  ],
])('%s is deleted in a tunnel: %s', (_, fate, [action, deletion], how = {}, confirmedState = emptyState) => {
  // `how` changes only the first action, and the deletion comes after it, as it would when
  // somebody takes back what was just done.
  const items = [
    { id: '1', action, ...how },
    { id: '2', action: deletion as StoreAction },
  ];
  const sync = {
    confirmedState,
    items,
    status: { phase: 'offline', pending: 2 },
    retry: async () => {},
  } as const;
  expect(fateOf(deleting(deletion), sync)).toBe(fate);
});
