/*
 * Checks how the form picks, cuts and hands over a photo and a name. The platform and the media
 * functions are mocks, and each stage returns another file, `picked`, `kept` or `cut`, so an
 * expectation shows how far a photo has got. `open` renders the form for a photo alone, and
 * `confirm` stands for the page around it, which confirms through the ref.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { type ComponentProps, createRef } from 'react';
import { View } from 'react-native';
import { saveAvatarCrop } from '@/media/crop/saveAvatarCrop';
import { keepPhoto } from '@/media/photos/keepPhoto';
import { photoPicker } from '@/platform/files/photoPicker';
import { coveringWindows } from '@/platform/views/coveringWindows';
import { ModalWindow } from '@/platform/views/modalWindow';
import { NicknameForm, type PhotoActions } from './NicknameForm';

jest.mock('@/platform/files/photoPicker', () => ({
  photoPicker: {
    allowCamera: jest.fn(async () => true),
    pick: jest.fn(async () => ({ uri: 'file:///picked' })),
  },
}));
// No file is read: every picture is 600 by 300, which are the sizes expected in the draft.
jest.mock('@/platform/files/pictures', () => ({
  withPicture: async (_: string, work: (size: object) => unknown) => work({ width: 600, height: 300 }),
}));
jest.mock('@/media/photos/keepPhoto', () => ({ keepPhoto: jest.fn(async () => 'file:///kept') }));
jest.mock('@/media/crop/saveAvatarCrop', () => ({
  saveAvatarCrop: jest.fn(async () => 'file:///cut'),
}));

const picker = jest.mocked(photoPicker);

/**
 * `props` come last, so a test can replace the defaults and also the callbacks.
 */
function open(props: Partial<ComponentProps<typeof NicknameForm>> = {}) {
  const actions = createRef<PhotoActions>();
  const told = {
    onSave: jest.fn(),
    onError: jest.fn(),
    onDraftChange: jest.fn(),
    onPickingChange: jest.fn(),
    onPhotoDraftChange: jest.fn(),
  };
  render(<NicknameForm mode="photo" name="Соня" hideSubmit photoActionsRef={actions} {...told} {...props} />);
  const confirm = () => act(async () => actions.current?.confirm());
  return { ...told, confirm };
}
/**
 * The asynchronous `act` lets the mocked promises settle, so a picked photo has arrived when it
 * returns.
 */
const press = (name: string) => act(async () => void fireEvent.press(screen.getByRole('button', { name })));
const GALLERY = 'Выбрать фото из галереи';

// Clears the recorded calls but keeps the mocked implementations, which the next test needs again.
beforeEach(() => jest.clearAllMocks());

test('a picked photo is cut on the page, and becomes the photo once that is confirmed', async () => {
  const { confirm, onDraftChange, onPhotoDraftChange } = open();
  // Without a photo there is nothing to confirm.
  expect(await confirm()).toBe(false);
  await press(GALLERY);
  const draft = { uri: 'file:///kept', width: 600, height: 300, side: 240, crop: { scale: 1, x: 0, y: 0 } };
  expect(onPhotoDraftChange).toHaveBeenCalledWith(draft);
  expect(screen.getByLabelText('Выбор области фото')).toBeVisible();

  // The same actions that a screen reader offers: the first takes the scale from 1 to 1.2, the
  // others take x and y from 0 to -24.
  for (const actionName of ['increment', 'left', 'up']) {
    fireEvent(screen.getByLabelText('Выбор области фото'), 'accessibilityAction', {
      nativeEvent: { actionName },
    });
  }
  const crop = { scale: 1.2, x: -24, y: -24 };
  expect(onPhotoDraftChange).toHaveBeenLastCalledWith({ ...draft, crop });
  expect(await confirm()).toBe(true);
  // The cut is made from the kept file and not from the picked one, with the side of 240 on which
  // the crop was chosen.
  expect(saveAvatarCrop).toHaveBeenCalledWith('file:///kept', crop, 240);
  expect(onDraftChange).toHaveBeenLastCalledWith('Соня', 'file:///cut');
});

test('a photo that was picked is still there after a message', async () => {
  const onSave = jest.fn();
  const ignore = () => {};
  const form = (
    <ModalWindow onShow={ignore} onRequestClose={ignore} onPutAway={ignore}>
      <NicknameForm name="Соня" photo="file:///old" onSave={onSave} onError={ignore} />
    </ModalWindow>
  );
  render(<View>{form}</View>);
  await press('Изменить фото профиля');
  // Puts the window away as a message does, and returns the functions that bring it back.
  const ways = coveringWindows.putAway(true);
  // Unmounts the form, so its own React state is gone. The photo has to come back by another way,
  // or the old one would be saved below.
  screen.rerender(<View />);
  for (const back of ways) back();
  screen.rerender(<View>{form}</View>);
  await press('Продолжить');
  expect(onSave).toHaveBeenCalledWith('Соня', 'file:///kept');
});

test('a photo that is there already counts, and nothing is saved anew', async () => {
  const { confirm } = open({ photo: 'file:///old' });
  expect(await confirm()).toBe(true);
  expect(saveAvatarCrop).not.toHaveBeenCalled();
});

// Each row changes one answer with a `Once` mock, so the tests after it get the usual ones. An
// empty text means that no message may remain.
test.each([
  ['a refused camera', () => picker.allowCamera.mockResolvedValueOnce(false), 'Разреши доступ к камере'],
  [
    'a broken file',
    () => jest.mocked(keepPhoto).mockRejectedValueOnce(new Error()),
    'Не получилось добавить',
  ],
  ['a change of mind', () => picker.pick.mockResolvedValueOnce(null), ''],
])('%s leaves everything as it was', async (_, arrange, text) => {
  const { onError, onPhotoDraftChange, onPickingChange } = open();
  arrange();
  await press('Сделать фото');
  expect(onError.mock.lastCall?.[0]).toMatch(text ? new RegExp(`^${text}`) : /^$/);
  expect(onPhotoDraftChange).not.toHaveBeenCalled();
  // Has to be reported for failures as well, or the page would go on believing that a photo is
  // being picked.
  expect(onPickingChange).toHaveBeenLastCalledWith(false);
  expect(screen.getByRole('button', { name: GALLERY })).toBeEnabled();
});

test('one photo at a time, and none for a page that has been left', async () => {
  let choose = (_photo: { uri: string }) => {};
  // The promise stays open until `choose` is called, so the second press comes while the first
  // choice is still going on.
  picker.pick.mockReturnValueOnce(new Promise((resolve) => (choose = resolve)));
  const { onError, onPhotoDraftChange } = open({ photo: 'file:///old' });
  await press(GALLERY);
  await press(GALLERY);
  expect(picker.pick).toHaveBeenCalledTimes(1);
  // The photo arrives only after the form is gone, and must not reach the draft any more.
  screen.unmount();
  await act(async () => choose({ uri: 'file:///late' }));
  expect(onPhotoDraftChange).not.toHaveBeenCalled();
  expect(onError).toHaveBeenCalledTimes(1);
});

test('a name and a photo are handed over together, without the spaces around the name', async () => {
  // A name of nothing but a space counts as empty: the button stays disabled, and submitting the
  // field does nothing.
  const { onSave } = open({ mode: 'both', name: ' ', hideSubmit: false });
  const field = screen.getByPlaceholderText('Имя');
  fireEvent(field, 'submitEditing');
  expect(screen.getByRole('button', { name: 'Продолжить' })).toBeDisabled();
  fireEvent.changeText(field, ' Соня ');
  await press('Добавить фото профиля');
  // In this mode the picker is asked for a square photo, and the kept file is handed over without
  // a cut on the page.
  expect(picker.pick).toHaveBeenCalledWith('library', expect.objectContaining({ square: true }));
  await press('Продолжить');
  // Compares all calls, so it also proves that submitting the blank name has saved nothing.
  expect(onSave.mock.calls).toEqual([['Соня', 'file:///kept']]);
});
