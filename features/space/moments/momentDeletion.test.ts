import type { Memory } from '@/domain/records/moments';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { deletionOfEntry, deletionOfMoment, whatStays } from './momentDeletion';

const photo = (id: string, fields: Partial<Memory> = {}): Memory => ({
  ...{ id, title: '', date: '', imageKey: '', visibility: 'shared', createdAt: 9 },
  ...{ sourceMessageId: `sent ${id}`, ...fields },
});
const saved = {
  ...{ id: 's', source: { kind: 'own', id: 's' } as const, owner: 'me' as const, isoDate: '2026-03-10' },
  ...{ createdAt: 9, answers: {}, paired: false, mediaIds: ['a', 'b', 'unsent'] },
};
const scope = {};
const page = { scope, ids: [], tail: ['sent a'], older: true, newer: false, revision: 1, pinCount: 0 };
const state = pairState({
  messages: ['a', 'b', 'drawn'].map((id) => chatMessage({ id: `sent ${id}`, createdAt: 5 })),
  memories: [
    photo('a'),
    photo('b'),
    photo('drawn', { drawing: ['M 1 2'] }),
    photo('gone'),
    photo('old', { createdAt: 1 }),
  ],
  savedMoments: [saved],
});

test.each([
  ['a', 'Фото останется в диалоге.'],
  ['drawn', 'Рисунок останется в диалоге.'],
  // The photo's message was deleted in the dialogue before.
  ['gone', undefined],
  // Not sent yet, so the server doesn't know of it.
  ['unsent', undefined],
  // The photo's message is older than those loaded.
  ['old', 'Фото останется в диалоге.'],
])('whoever deletes the picture "%s" reads: %s', (id, stays) => {
  const deletion = deletionOfEntry({ id, memory: photo(id) });
  expect(whatStays({ ...state, chatPage: page }, deletion)).toBe(stays);
});

test('a whole moment leaves all of its photos there', () => {
  expect(whatStays(state, deletionOfMoment('s'))).toBe('Фото останутся в диалоге.');
});
