/*
 * Checks which outbox item may be sent next and which refusals hold others back. Each case builds
 * a short queue by hand, oldest first, and passes it to the functions of `outboxItems`, which work
 * out the dependencies between records anew on every call. No state is shared between the cases.
 */
import { message, react, remove } from '@/cloud/testing/outboxHarness';
import { blockedBy, hasUnsentChanges, nextItem, type OutboxItem } from './outboxItems';

/**
 * All items get the same id, so the expectations tell them apart by object identity, through
 * `toBe` and `===`.
 */
const item = (action: OutboxItem['action'], error?: string): OutboxItem => ({ id: 'id', action, error });

test.each<[string, OutboxItem[], boolean]>([
  ['nothing', [], false],
  ['something on its way', [item(message('a'))], true],
  ['a refusal that will be tried again', [item(message('a'), 'SERVER_ERROR')], true],
  ['a refusal for good', [item(message('a'), 'LOCAL_MEDIA_MISSING')], false],
  ['what waits behind it', [item(message('a'), 'STALE_ACTION'), item(react('a')), item(react('a'))], false],
  ['what goes past it', [item(message('a'), 'STALE_ACTION'), item(react('b'))], true],
])('%s: unsent changes %s', (_what, items, unsent) => {
  expect(hasUnsentChanges(items)).toBe(unsent);
});

test('what is done to a card waits for what brings it, and that for nothing that was done to the card', () => {
  const note = item({ type: 'NOTE_SAVE', note: { id: 'n', title: 'Подарок', text: '', color: '' } });
  const card = 'shared-note:n';
  const photo = item(message('a', { replyTo: { id: card }, imageUri: 'file:///sea.jpg' }));
  const isUploading = (each: OutboxItem) => each === photo;
  // An item that is passed over still holds up later ones that touch its records. The note gets
  // past the photo, so a mere reply to a card doesn't hold up the card.
  expect(nextItem([photo, note], isUploading)).toBe(note);
  expect(nextItem([note, item(remove(card))], (each) => each === note)).toBeUndefined();
});

test('a photo is put back among the moments only after the deletion that has taken it away', () => {
  const photos = [{ id: 'b', uri: 'file:///b.jpg' }];
  const save = item({
    type: 'MOMENT_SAVE',
    source: { kind: 'own', id: 'day' },
    photos,
  } as OutboxItem['action']);
  // The id has to spell out the `source` of the save above, or the two wouldn't concern the same
  // moment.
  const deletion = item({ type: 'MOMENT_DELETE', id: 'saved-moment:["own","day","",""]' });
  const back = item({ type: 'MOMENT_FROM_MESSAGE', id: 'a' });
  expect(nextItem([save, deletion, back], (each) => each === save)).toBeUndefined();
});

test('what waits behind a refusal holds up no more than that', () => {
  const session = { id: 's', gameId: 'g', title: 'Вопрос', createdAt: 1, cards: [] };
  const bad = item({ type: 'GAME_COMPLETE', id: 'g', person: 'me' } as OutboxItem['action'], 'PAIR_FULL');
  const start = item({ type: 'SCENARIO_START', session } as unknown as OutboxItem['action']);
  const answer = item({ type: 'SCENARIO_ANSWER', id: 's', cardId: 'c', person: 'me', answer: 'Чай' });
  const reply = item(message('a', { replyTo: { id: 'scenario:s:c' } }));
  const consent = item({ type: 'SPARK_ADULT', person: 'me', choice: 'blocked' });
  const none = () => false;
  // "PAIR_FULL" is permanent, so `start` and `answer` are stuck behind `bad`. Stuck items add
  // nothing to `awaited`, which lets the reply to their card go.
  expect(nextItem([bad, start, answer, reply], none)).toBe(reply);
  expect(nextItem([bad, start, consent], none)).toBe(consent);
  // The refusal is handed on: what `start` would have brought is noted as lacking because of
  // `bad`, so `answer` leads to `bad`, not to `start`.
  expect(blockedBy(answer, [bad, start, answer])).toBe(bad);
});
