import { type AttachmentServices, createAttachmentPanel } from './attachmentPanel';
import { attachmentCopyText, fileSizeLabel, locationURL } from './attachmentRules';

/**
 * By default permissions are granted, a photo and a place are found, and the document picker is
 * cancelled.
 */
function open(answers: Partial<AttachmentServices> = {}) {
  const around = { onSend: jest.fn(), toast: jest.fn(), close: jest.fn() };
  const services: AttachmentServices = {
    allowCamera: async () => true,
    pickPhoto: async () => ({ uri: 'picked' }),
    keepPhoto: async () => 'kept',
    pickDocument: async () => null,
    keepChatFile: async (file) => file,
    allowPlace: async () => true,
    currentPlace: async () => ({ latitude: 55.75, longitude: 37.62 }),
    ...answers,
  };
  return { panel: createAttachmentPanel(services, () => around), ...around };
}
const fails = () => Promise.reject(new Error('No'));
/**
 * Just above the limit: 29 MB are 30,408,704 bytes.
 */
const film = async () => ({ uri: 'file:///film', name: 'Отпуск.mp4', size: 31_000_000 });

test.each([
  ['camera', { allowCamera: async () => false }, 'Разреши доступ к камере в настройках телефона.'],
  ['library', { keepPhoto: fails }, 'Не удалось открыть фото. Попробуй ещё раз.'],
  ['file', { pickDocument: fails }, 'Не удалось прикрепить файл. Попробуй ещё раз.'],
  ['file', { pickDocument: film }, 'Файл слишком большой. Можно отправить до 29 МБ.'],
  ['file', { pickDocument: async () => ({ ...(await film()), size: 0 }) }, 'Файл пустой, отправить нечего.'],
] as const)('a failure of the %s leaves the menu to be used again', async (source, answers, text) => {
  const { panel, toast, close } = open(answers);
  await panel.pick(source);
  // One notice, no closing, and `busy` taken back, so that the person can choose again.
  expect([toast.mock.calls, close.mock.calls, panel.view.get().busy]).toEqual([[[text]], [], false]);
});

test('a cancelled picker closes the panel, and a hidden panel drops its photo', async () => {
  const cancelled = open();
  await cancelled.panel.pick('file');
  expect([cancelled.onSend.mock.calls.length, cancelled.close.mock.calls.length]).toEqual([0, 1]);

  const hidden = open();
  const picking = hidden.panel.pick('library');
  // The picker's answer is still awaited here. `abandon` makes the request outdated, so the photo
  // that arrives is neither kept nor sent, and no failure is shown.
  hidden.panel.abandon();
  await picking;
  expect([hidden.onSend.mock.calls, hidden.toast.mock.calls]).toEqual([[], []]);
});

test.each([
  [{ allowPlace: async () => false }, 'Разреши доступ'],
  [{ currentPlace: fails }, 'Не удалось'],
  [{ currentPlace: async () => ({ latitude: 91, longitude: 0 }) }, 'Не удалось'],
])('a place that is not found says why, and is not sent (%#)', async (answers, text) => {
  const { panel, onSend } = open(answers);
  await panel.locate();
  // Without a location in the view this does nothing, which the last expectation confirms.
  panel.sendLocation();
  expect(panel.view.get().locationError).toContain(text);
  expect(onSend).not.toHaveBeenCalled();
});

test('a place is sent once, however often the button is pressed', async () => {
  const { panel, onSend } = open();
  await panel.locate();
  panel.sendLocation();
  // The panel's mock `close` leaves it usable, so only its own `leaving` flag stops the second
  // press.
  panel.sendLocation();
  expect(onSend.mock.calls).toEqual([[{ text: '', location: { latitude: 55.75, longitude: 37.62 } }]]);
});

test('sizes and places are written out', () => {
  // Kilobytes are rounded up: 1025 bytes give 2 КБ, and one byte less than a megabyte gives 1024
  // КБ. Negative or absent sizes give an empty label.
  const labels = [0, 1023, 1025, 1048575, 1048576, 1572864, -1, undefined].map(fileSizeLabel);
  expect(labels).toEqual(['0 Б', '1023 Б', '2 КБ', '1024 КБ', '1 МБ', '1,5 МБ', '', '']);
  expect(locationURL({ latitude: 55.75, longitude: 37.62 })).toMatch(/\?api=1&query=55\.75%2C37\.62$/);
  const file = { uri: 'file:///a', name: 'Билеты.pdf' };
  // A latitude of 90.5 gives no link, and empty parts are left out before joining, so only the
  // file's name remains, without blank lines.
  expect(attachmentCopyText({ text: '', file, location: { latitude: 90.5, longitude: 0 } })).toBe(
    'Билеты.pdf',
  );
});
