import { createNoticeQueue, dismissNoticeGesture, type NoticeOptions } from './noticeQueue';

let now = 0;
const texts = (queue: ReturnType<typeof createNoticeQueue>) =>
  [queue.snapshot(), ...queue.pending()].map((notice) => notice?.text);

beforeEach(() => {
  now = 1_000_000;
});

test.each<[string, NoticeOptions, object]>([
  ['  Готово ', {}, { id: 1, key: 'Готово', text: 'Готово', kind: 'info', duration: 3000 }],
  ['Не удалось сохранить', {}, { kind: 'error' }],
  ['Ссылка скопирована', {}, { kind: 'success' }],
  ['Ошибка: письмо не отправлено', {}, { kind: 'error' }],
  ['Ошибка', { kind: 'info', key: '' }, { kind: 'info', key: 'Ошибка' }],
  ['Отправлено', { action: { label: 'Открыть', onPress: () => {} } }, { duration: 6000 }],
  ['Отправлено', { duration: 0, key: 'share:1' }, { duration: 0, key: 'share:1' }],
  ['Профиль обновлён!', {}, { text: 'Профиль обновлён!' }],
])('%s with %o', (text, options, expected) => {
  const queue = createNoticeQueue(() => now);
  queue.push(text, options);
  expect(queue.snapshot()).toMatchObject({ createdAt: now, ...expected });
});

test('says nothing about what is empty or goes without saying', () => {
  const queue = createNoticeQueue();
  const listener = jest.fn();
  queue.subscribe(listener);
  for (const text of ['', '  ', ' Профиль обновлён. ', 'Профиль обновлён']) queue.push(text);
  expect(queue.snapshot()).toBeNull();
  expect(listener).not.toHaveBeenCalled();
});

test('keeps the notice that shows and the three latest, each once', () => {
  const queue = createNoticeQueue(() => now);
  for (const text of ['1', '2', '3', '4', '5', '3', '1']) queue.push(text);
  expect(texts(queue)).toEqual(['1', '3', '4', '5']);
  queue.dismiss(4);
  expect(texts(queue)).toEqual(['1', '3', '4', '5']);
  queue.dismiss(1);
  expect(texts(queue)).toEqual(['3', '4', '5']);
});

test('drops what has waited for too long, but never the notice that shows', () => {
  const queue = createNoticeQueue(() => now);
  queue.push('первое');
  queue.push('второе');
  now += 15_000;
  queue.push('второе');
  queue.push('первое');
  expect([queue.snapshot(), ...queue.pending()].map((notice) => notice?.id)).toEqual([1, 3]);
  now += 15_000;
  queue.dismiss(1);
  expect(queue.snapshot()).toBeNull();
});

test('two works that were told in the same words can each correct them, but not over a failure', () => {
  const queue = createNoticeQueue();
  queue.push('Сохраняем…');
  queue.push('Сохраняем…');
  queue.reword('Сохраняем…', 'Сохранено');
  expect(queue.reword('Сохраняем…', 'Отправится позже')).toBe(true);
  expect(texts(queue)).toEqual(['Отправится позже']);
  queue.reword('Сохранено', 'Не удалось сохранить');
  expect(queue.reword('Сохраняем…', 'Сохранено')).toBe(false);
  expect(texts(queue)).toEqual(['Не удалось сохранить']);
});

test('another person or pair starts with an empty queue', () => {
  const queue = createNoticeQueue();
  queue.scope('anna:pair:me');
  queue.push('раз');
  queue.scope('anna:pair:me');
  expect(texts(queue)).toEqual(['раз']);
  queue.scope('anna::');
  expect(queue.snapshot()).toBeNull();
  queue.push('два');
  expect(queue.snapshot()?.id).toBe(2);
});

test.each([
  [60, 0, 0, 0, true],
  [59, 47, 0, 0, false],
  [19, 0, 0.66, 0, true],
  [18, 0, 5, 0, false],
  [0, -49, 0, 0, true],
  [0, -20, 0, -0.7, true],
  [5, 20, 0.7, 0.1, false],
])('a drag by (%d, %d) at (%d, %d) throws the notice away: %s', (dx, dy, vx, vy, thrown) => {
  expect(dismissNoticeGesture(dx, dy, vx, vy)).toBe(thrown);
});
