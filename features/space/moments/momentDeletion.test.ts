/*
 * Checks what somebody is asked before deleting a picture, and what they are told about its copy
 * in the dialogue. The tests share one state and one outbox, in which each memory stands for a
 * different case.
 */
import type { Memory } from '@/domain/records/moments';
import { chatMessage, pairState } from '@/store/testing/pairState';
import type { Sync } from '@/ui/sync/syncContext';
import { deletionOfEntry, deletionOfMoment, whatStays } from './momentDeletion';

/**
 * `fields` is spread last, so that `home` can take the default message id away. The default
 * `createdAt` of 9 is later than the messages, which have 5.
 */
const photo = (id: string, fields: Partial<Memory> = {}): Memory => ({
  ...{ id, title: '', date: '', imageKey: '', visibility: 'shared', createdAt: 9 },
  ...{ sourceMessageId: `sent ${id}`, ...fields },
});
const saved = {
  ...{ id: 's', source: { kind: 'own', id: 's' } as const, owner: 'me' as const, isoDate: '2026-03-10' },
  ...{ createdAt: 9, answers: {}, paired: false, mediaIds: ['a', 'b', 'unsent'] },
};
const scope = {};
/**
 * The loaded part begins at `sent a`, created at 5, and older messages exist. So `old`, from 1,
 * may still have its message, while `gone`, from 9, would have to be among those loaded.
 */
const page = { scope, ids: [], tail: ['sent a'], older: true, newer: false, revision: 1, pinCount: 0 };
const state = pairState({
  messages: [
    ...['a', 'b', 'drawn', 'unsent'].map((id) => chatMessage({ id: `sent ${id}`, createdAt: 5 })),
    chatMessage({ momentId: 'home', imageUri: 'file:///sea.jpg' }),
  ],
  memories: [
    photo('a'),
    photo('b'),
    photo('drawn', { drawing: ['M 1 2'] }),
    photo('gone'),
    photo('unsent'),
    photo('old', { createdAt: 1 }),
    photo('home', { sourceMessageId: undefined, uri: 'file:///sea.jpg' }),
  ],
  savedMoments: [saved],
});

const sent = chatMessage({ id: 'sent b', imageUri: 'file:///b.jpg' });
const photos = [{ id: 'sent unsent', uri: 'file:///unsent.jpg' }];
/**
 * The confirmed state lacks `sent b` and `sent unsent`. Each waits in an action of its own: one as
 * a message, the other as a photo of a moment.
 */
const sync: Sync = {
  confirmedState: pairState({ messages: state.messages.filter(({ id }) => !/b$|unsent$/.test(id)) }),
  items: [
    { id: '1', action: { type: 'MESSAGE', message: sent } },
    { id: '2', action: { type: 'MOMENTS_CAPTURE', person: 'me', photos } },
  ],
  status: { phase: 'offline', pending: 2 },
  retry: async () => {},
};

test.each([
  ['a', 'Фото останется в диалоге.'],
  ['drawn', 'Рисунок останется в диалоге.'],
  // The photo's message was deleted in the dialogue before.
  ['gone', undefined],
  // Not sent yet: the one goes to the dialogue, and the other belongs to a moment.
  ['b', 'Фото останется в диалоге.'],
  ['unsent', undefined],
  // The photo's message is older than those loaded.
  ['old', 'Фото останется в диалоге.'],
  // It was sent before its owner met somebody, and has come home again without them.
  ['home', 'Фото останется в диалоге.'],
])('whoever deletes the picture "%s" reads: %s', (id, stays) => {
  // This memory never has a drawing, not even for `drawn`. The word for it comes from the memory
  // that `whatStays` finds in the state by id.
  const deletion = deletionOfEntry({ id, memory: photo(id) });
  expect(whatStays({ ...state, chatPage: page }, sync, deletion)).toBe(stays);
});

test('one picture of a day is called what it is', () => {
  const questionFor = (memory: Memory) => deletionOfEntry({ id: memory.id, memory }).question;
  expect(questionFor(photo('a'))).toBe('Удалить фото?');
  expect(questionFor(photo('drawn', { drawing: ['M 1 2'] }))).toBe('Удалить рисунок?');
});

test('a whole moment leaves all of its photos there', () => {
  // The moment lists `a`, `b` and `unsent`. The last doesn't count, and the two that remain call
  // for the plural.
  expect(whatStays(state, sync, deletionOfMoment('s'))).toBe('Фото останутся в диалоге.');
});
