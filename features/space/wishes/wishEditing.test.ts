import type { LinkPreview } from '@/domain/base/common';
import type { Wish } from '@/domain/records/wishes';
import { createDeviceValues } from '@/host/device/deviceValues';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { wish } from './testing/wish';
import { restoreWishDraft, wishDraftKey, writeWishDraft } from './wishDraft';
import { createWishEditing, type WishEditingServices } from './wishEditing';

const NEW = wishDraftKey('', false);
const page = (url: string): LinkPreview => ({ url, title: 'Домик', description: 'У воды', preview: 'ready' });
const rest = () => jest.advanceTimersByTimeAsync(350);

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

function phone(wishes: Wish[] = [], own: Partial<WishEditingServices> = {}) {
  const storage = memoryStorage();
  const newValues = () => createDeviceValues(storage, 'user', 'pair', 'me');
  const deviceValues = newValues();
  const toasts: string[] = [];
  const open = (initial: Wish, values = deviceValues) => {
    const editing = createWishEditing(initial, wishes, {
      deviceValues: values,
      isCurrent: () => true,
      wishes: () => wishes,
      toast: (text) => toasts.push(text),
      requestPreview: async (url) => page(url),
      pickPicture: async () => 'file:///brenta-photos/1.jpg',
      keepPicture: () => Promise.reject(new Error('LOCAL_MEDIA_MISSING')),
      ...own,
    });
    editing.start();
    return { ...editing, shown: () => editing.view.get().wish };
  };
  return { deviceValues, toasts, open, afterRestart: (initial: Wish) => open(initial, newValues()) };
}

test('what was typed comes back under the next new id, unless the person types first', async () => {
  const { open, afterRestart } = phone();
  const first = open(wish({ id: '1', title: '' }));
  first.edit({ title: 'Каяк ' });
  expect(first.close()).toBeUndefined();
  await rest();

  const patient = afterRestart(wish({ id: '2', title: '' }));
  const hasty = afterRestart(wish({ id: '3', title: '' }));
  hasty.edit({ title: 'Л' });
  await rest();
  expect(patient.shown()).toMatchObject({ id: '2', title: 'Каяк ' });
  expect(hasty.shown().title).toBe('Л');
});

test('a wish prepared from an answer and an unfinished new one leave each other alone', () => {
  const { open } = phone();
  const unfinished = open(wish({ id: '1', title: '' }));
  unfinished.edit({ title: 'Каяк' });
  unfinished.close();

  const prepared = open(wish({ id: 'answer', title: 'Выспаться' }));
  expect(prepared.shown().title).toBe('Выспаться');
  prepared.edit({ description: 'До обеда' });
  prepared.close();
  expect(open(wish({ id: '2', title: '' })).shown().title).toBe('Каяк');
});

test('a wish that the partner marks while it is being changed stays fulfilled', async () => {
  const wishes = [wish()];
  const editing = phone(wishes).open(wish());
  editing.edit({ description: 'В июне' });
  wishes[0] = wish({ done: true });
  await editing.save();
  expect(editing.close()).toMatchObject({ description: 'В июне', done: true });
});

test('a look at a wish leaves no draft and changes nothing, whatever loads meanwhile', async () => {
  const stored = wish({ link: 'https://dom.example/' });
  const { open, deviceValues } = phone([stored]);
  const editing = open(stored);
  await rest();
  expect(editing.shown().description).toBe('У воды');
  editing.close();
  expect(deviceValues.get(wishDraftKey(stored.id, true))).toBeNull();

  const again = open(stored);
  await rest();
  await again.save();
  expect(again.editIn(again.close() as Wish)).toEqual({ fields: [], words: {} });
});

test('only the page of the link that stays is taken', async () => {
  const answers: (() => void)[] = [];
  const { open } = phone([], {
    requestPreview: (url) => new Promise((answer) => answers.push(() => answer(page(url)))),
  });
  const editing = open(wish({ title: '' }));
  editing.editLink('www.a.example');
  await rest();
  editing.editLink('www.b.example');
  await rest();
  for (const answer of answers.reverse()) answer();
  await rest();
  expect(editing.shown()).toMatchObject({ title: 'Домик', linkPreview: { url: 'https://www.b.example/' } });
  editing.editLink('www.c.example');
  expect(editing.shown().linkPreview).toBeUndefined();
});

test('with another link, the crop of the old page’s picture goes, and that of a photo stays', async () => {
  const [link, imageCrop] = ['https://dom.example/', { scale: 2, x: 0, y: 0, aspectRatio: 1.5 }];
  const { open } = phone();
  const editing = open(wish({ link, linkPreview: { ...page(link), imageUri: '1.jpg' }, imageCrop }));
  editing.editLink('www.b.example');
  expect(editing.shown().imageCrop).toBeUndefined();
  await rest();
  editing.edit({ imageCrop });
  editing.editLink('www.b.example ');
  expect(editing.shown().imageCrop).toBe(imageCrop);

  const pictured = open(wish({ link, imageUri: 'sea.jpg', imageCrop }));
  pictured.editLink('www.b.example');
  expect(pictured.shown().imageCrop).toBe(imageCrop);
});

test('a save tidies the fields, shuts out later edits and marks the draft', async () => {
  const { open, deviceValues } = phone();
  const editing = open(wish({ title: '' }));
  editing.edit({
    title: ' Каяк ',
    description: ' Вдвоём\n',
    category: ' На  лето',
    link: 'www.Kayak.example',
  });
  expect(await editing.save()).toBe(true);
  editing.edit({ title: 'Поздно' });
  const saved = editing.close();
  expect(saved).toMatchObject({
    title: 'Каяк',
    description: 'Вдвоём',
    subtitle: 'Вдвоём',
    category: 'На лето',
    link: 'https://www.kayak.example/',
  });
  const next = wish({ id: 'next', title: '' });
  expect(restoreWishDraft(deviceValues.get(NEW), next).wish.title).toBe('Каяк');
  expect(restoreWishDraft(deviceValues.get(NEW), next, [saved as Wish])).toEqual({
    wish: next,
    consumed: true,
  });
});

test.each([
  [{ title: '  ' }, []],
  [{ link: 'kayak.example' }, ['Проверь ссылку: нужен адрес http:// или https://.']],
  [{ imageUri: 'file:///data/secrets.db' }, ['Не удалось сохранить желание. Попробуй ещё раз.']],
])('%j is not saved, and the editing goes on', async (fields, notices) => {
  const { open, toasts } = phone();
  const editing = open(wish(fields));
  expect(await editing.save()).toBe(false);
  expect(toasts).toEqual(notices);
  expect(editing.view.get().busy).toBe(false);
  expect(editing.close()).toBeUndefined();
});

test('a picture that comes after the editor has closed changes nothing', async () => {
  const { open, deviceValues } = phone();
  const editing = open(wish({ title: '' }));
  const picking = editing.pick();
  editing.close();
  await picking;
  await rest();
  expect(editing.shown().imageUri).toBeUndefined();
  expect(deviceValues.get(NEW)).toBeNull();
});

test('what was typed into a wish that the partner has deleted is still there', () => {
  const stored = wish({ createdAt: 1 });
  const wishes = [stored];
  const { open } = phone(wishes);
  const editing = open(stored);
  editing.edit({ description: 'В июне' });
  wishes.pop();
  editing.close();
  expect(open(stored).shown().description).toBe('В июне');
});

test.each([
  '{',
  'null',
  writeWishDraft(wish({ title: 'Чужое' })).replace('"version":1', '"version":2'),
  writeWishDraft(wish({ title: 'Чужое' })).replace('"category":""', '"category":7'),
])('the draft %s is passed over', (text) => {
  expect(restoreWishDraft(text, wish())).toEqual({ wish: wish(), consumed: false });
});
