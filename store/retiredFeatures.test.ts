/*
 * Checks that data about the cat leaves a stored state while similar data of other origin stays,
 * and that notifications of removed features are told from the others. Most cases come in pairs
 * that differ in one condition, so a pattern that is made wider or narrower fails on one side.
 */
import { isRetiredNotification, retireCompanionData } from './retiredFeatures';

test('the cat leaves the dialogue, and what people wrote about cats stays', () => {
  const message = (id: string, text: string, fields: object = {}) => ({
    id,
    from: 'system',
    text,
    ...fields,
  });
  // Each of these escapes for another reason: a longer word that merely begins with "кот", a
  // person as the sender, another kind of event, and a calendar event that is no evening with the
  // cat.
  const kept = [
    message('word', 'Который час?'),
    message('person', 'Наш кот спит', { from: 'me' }),
    message('game', 'Игра «Кот в мешке»', { eventKind: 'activity' }),
    message('plan', 'Ужин с котом', { eventKind: 'calendar', targetId: 'dinner' }),
  ];
  // The kind 'pet' is enough even for a person's message, and a forwarded one is judged by its
  // first sender. The last is dropped because its `scheduledEventId` is that of a cat evening
  // below.
  const dropped = [
    message('cat', 'Ваш Кот проголодался'),
    message('name', 'персик скучает'),
    message('pet', 'Ура', { from: 'me', eventKind: 'pet' }),
    message('forwarded', 'Питомец ждёт', { from: 'me', forwardedFrom: { from: 'system' } }),
    message('evening', 'Штаб требует ремонта!', { eventKind: 'calendar', scheduledEventId: 'coop' }),
  ];
  const reply = { id: 'reply', from: 'me', text: 'Иду' };
  const { messages, sharedEvents } = retireCompanionData({
    messages: [...dropped, ...kept, { ...reply, replyTo: { id: 'cat' } }],
    sharedEvents: [
      { id: 'coop', title: 'Вылазка', activity: { kind: 'coop', title: 'Вылазка' } },
      { id: 'own', title: 'Наш вечер', activity: { kind: 'coop', title: 'Вылазка' } },
      { id: 'dinner', title: 'Кот заказал свидание', activity: { kind: 'date', id: 'date-1' } },
    ],
  });
  // The reply survives but loses its quote, since the quoted message is gone.
  expect(messages).toEqual([...kept, reply]);
  // A title is replaced only if it is a known one or equals that of the activity. The dinner keeps
  // a known title because its kind is not 'coop'.
  expect(sharedEvents).toEqual([
    { id: 'coop', title: 'Совместный вечер' },
    { id: 'own', title: 'Наш вечер' },
    { id: 'dinner', title: 'Кот заказал свидание', activity: { kind: 'date', id: 'date-1' } },
  ]);
});

test('what the cat was paid is forgotten, and missing fields stay missing', () => {
  const stored = {
    pointHistory: [
      { source: 'care', label: 'Корм' },
      { source: 'game', label: 'Игра · Добыча на двоих' },
      { source: 'game', label: 'Игра · Рисунок' },
    ],
    activityStarts: { 'me:coop:1': 1, 'me:game:draw': 2 },
    rewardCounts: { 'me:care-food': 1, 'me:pet-game': 1, 'me:careful': 1 },
  };
  // 'me:careful' stays because the pattern asks for the hyphen in ':care-'.
  expect(retireCompanionData(stored)).toEqual({
    pointHistory: [{ source: 'game', label: 'Игра · Рисунок' }],
    activityStarts: { 'me:game:draw': 2 },
    rewardCounts: { 'me:careful': 1 },
  });
  expect(retireCompanionData({ messages: 5 })).toEqual({ messages: 5 });
});

test.each([
  ['brenta-pet-care', {}, true],
  ['brenta-ritual-checkin-2', {}, true],
  ['brenta-ritual-evening', {}, false],
  ['brenta-ritual-evening', { checkinSessionId: 'c1' }, true],
  ['push', { eventKind: 'pet' }, true],
  ['push', { targetId: 'checkin' }, true],
  ['push', null, false],
])('the notification %s with %j is retired: %s', (identifier, data, retired) => {
  expect(isRetiredNotification({ identifier, content: { data } })).toBe(retired);
});
