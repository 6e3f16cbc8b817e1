import type { ChatMessage, ChatPage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import {
  chatReadVersions,
  incomingMessage,
  markChatRead,
  restoreChatRead,
  unreadChatCount,
} from './readMarks';

const event = (revision: number, fields: Partial<ChatMessage> = {}) =>
  chatMessage({
    id: 'plan',
    from: 'system',
    actor: 'partner',
    systemEvent: { kind: 'plan', key: 'plan', updatedAt: 0, revision },
    ...fields,
  });
const page = { scope: {}, ids: [], tail: [], older: false, newer: false, revision: 1, pinCount: 0 };

test.each<[Partial<ChatMessage>, forMe: boolean, forPartner: boolean]>([
  [{ from: 'partner' }, true, false],
  [{ from: 'system', actor: 'me', notificationFor: 'me' }, true, false],
  [{ from: 'system', notificationFor: 'me', notificationText: 'Партнёр присоединился к игре' }, false, false],
  [{ from: 'system', wishDigest: { author: 'me', day: '' }, actor: 'partner' }, false, true],
  [{ from: 'system', invitation: { title: '', by: 'partner', status: 'open' } }, true, false],
  [{ from: 'system', scheduledEventId: 'e' }, true, true],
  [{ from: 'system', scheduledEventId: 'e', reminderPreview: true }, false, false],
  [{ from: 'system' }, false, false],
])('%j is news for me: %s, for the partner: %s', (fields, forMe, forPartner) => {
  const message = chatMessage(fields);
  expect([incomingMessage(message, 'me'), incomingMessage(message, 'partner')]).toEqual([forMe, forPartner]);
});

test('an event that changes is unread again, also when the change came while it was read', () => {
  const before = pairState({
    messages: [chatMessage({ from: 'partner' }), event(1), chatMessage({ id: 'own' })],
  });
  const versions = chatReadVersions(before);
  expect(versions).toEqual({ m1: 'legacy', plan: 'event:1' });

  const rewritten: PairState = { ...before, messages: [chatMessage({ from: 'partner' }), event(2)] };
  const read = markChatRead(rewritten, 'me', versions);
  expect(read.chatRead).toEqual({ me: { m1: 'legacy' }, partner: {} });
  expect(unreadChatCount(read)).toBe(1);
  const all = markChatRead(read, 'me');
  expect(unreadChatCount(all)).toBe(0);
  expect(markChatRead(all, 'me')).toBe(all);
});

test('a card that was deleted is news when it is written anew', () => {
  const read = markChatRead(pairState({ messages: [event(1)] }), 'me');
  const deleted = run(read, { type: 'MESSAGE_DELETE', id: 'plan' });
  expect(unreadChatCount({ ...deleted, messages: [event(1)] })).toBe(1);
});

test('a mood is news for the other one, whoever its message is stored for', () => {
  const moodMessage = { value: 'Норм', at: 0 } as const;
  const messages = [chatMessage({ from: 'me', actor: 'partner', moodMessage })];
  expect(unreadChatCount(pairState({ messages }))).toBe(1);
  expect(unreadChatCount(pairState({ messages, activePerson: 'partner' }))).toBe(0);
});

test('unread messages elsewhere in the dialogue count until it is read', () => {
  const chatPage: ChatPage = { ...page, outsideUnread: 3 };
  const state = pairState({ chatPage, messages: [chatMessage({ from: 'partner' })] });
  expect(unreadChatCount(state)).toBe(4);
  const read = markChatRead(state, 'me', {});
  expect(read.chatRead.me).toEqual({});
  expect(unreadChatCount(read)).toBe(1);

  expect(markChatRead(state, 'partner')).toBe(state);
  const loading = { ...state, hydrated: false };
  expect(markChatRead(loading, 'me')).toBe(loading);
});

test('stored marks stay for the messages that are left', () => {
  const messages = [chatMessage(), event(3)];
  const stored = { me: { m1: 'legacy', gone: 'legacy', plan: 5 }, partner: ['m1'] };
  expect(restoreChatRead(messages, stored)).toEqual({
    me: { m1: 'legacy' },
    partner: { m1: 'legacy', plan: 'event:3' },
  });
});
