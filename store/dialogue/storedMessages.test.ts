import { chatMessage } from '@/store/testing/pairState';
import { restoreMessages } from './storedMessages';

test('stored messages come back once each, without what nobody could read', () => {
  const sound = chatMessage({ invitation: { title: 'Пикник', dateId: 'd', by: 'me', status: 'open' } });
  const restored = restoreMessages([
    sound,
    null,
    { ...sound, text: 'Дважды' },
    { ...sound, id: 'm2', text: 5 },
    { ...sound, id: 'm3', invitation: { title: 'Пикник' }, reactions: { me: '🔥', partner: [' '] } },
  ]);
  expect(restored).toEqual([sound, chatMessage({ id: 'm3', reactions: { me: ['🔥'] } })]);
  expect(restored[0]).toBe(sound);
  expect(restoreMessages({ 0: sound })).toEqual([]);
});
