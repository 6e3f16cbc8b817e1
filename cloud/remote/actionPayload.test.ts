/*
 * Checks what of an action goes to the server. Each case passes an action through `actionPayload`
 * and compares the result with the expected one: by content where something is left out or
 * reworded, by identity where nothing is.
 */
import type { ActionOf, StoreAction } from '@/store/actions';
import { chatMessage } from '@/store/testing/pairState';
import { actionPayload } from './actionPayload';

const send = (fields: object) => ({ type: 'MESSAGE', message: chatMessage(fields) }) as StoreAction;
const save = (note: object) => ({ type: 'NOTE_SAVE', note }) as StoreAction;

test.each<[string, StoreAction, StoreAction]>([
  [
    'of a shared note its ids',
    send({ sharedNote: { sourceId: 'n', title: 'Тайна', nodes: [] } }),
    send({ sharedNote: { sourceId: 'n' } }),
  ],
  [
    'of a shared wish its ids',
    send({ sharedWish: { sourceId: 'w', sourceMessageId: 'm', title: 'Море' } }),
    send({ sharedWish: { sourceId: 'w', sourceMessageId: 'm' } }),
  ],
  [
    'of a note its document',
    save({ id: 'n', title: 'Дом', document: [], text: 'то же', blocks: [], checks: [], kind: 'list' }),
    save({ id: 'n', title: 'Дом', document: [], text: '' }),
  ],
])('%s', (_what, action, payload) => {
  // `toEqual` takes a key that holds `undefined` for a missing one, so a field counts as left out
  // either way.
  expect(actionPayload(action)).toEqual(payload);
});

test('a quote goes without the file of the quoted message, and says in words what it was', () => {
  const quote = {
    id: 'm0',
    from: 'me',
    text: 'Закат',
    imageUri: 'file:///sea.jpg',
    hasDrawing: false,
  } as const;
  const { message } = actionPayload(send({ replyTo: quote })) as ActionOf<'MESSAGE'>;
  expect(message.replyTo).toEqual({ id: 'm0', from: 'me', text: 'Фото · Закат', hasDrawing: false });
});

test('everything else goes as it is', () => {
  for (const action of [send({}), save({ id: 'n', text: 'Дом', kind: 'text' })]) {
    // `toBe` asks for the very same object: without a quote, a shared item or a `document` array
    // nothing is left out, so no copy is made.
    expect(actionPayload(action)).toBe(action);
  }
});
