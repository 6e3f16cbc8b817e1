import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { Image } from 'react-native';
import type { Wish } from '@/domain/records/wishes';
import { mountScreen } from '@/host/testing/mountScreen';
import { useApp } from '@/store/storeContext';
import { pairState } from '@/store/testing/pairState';
import { dispatchAndroidBack } from '@/ui/viewport/backRegistry';
import { wish } from './testing/wish';
import { useWishDraftRemoval } from './useWishDraftRemoval';
import { WishDetails } from './WishDetails';
import { WishEditor } from './WishEditor';
import { WishesGallery } from './WishesGallery';
import { wishDraftKey } from './wishDraft';

const button = (name: string) => screen.queryByRole('button', { name });
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
const nothing = () => {};

function Adding() {
  const { dispatch } = useApp();
  useWishDraftRemoval();
  const initial = wish({ id: 'new', title: '' });
  return (
    <WishEditor
      initial={initial}
      onSave={(saved) => dispatch({ type: 'WISH_SAVE', wish: saved })}
      onClose={nothing}
    />
  );
}

function Gallery() {
  return <WishesGallery wishes={useApp().state.wishes} person="me" onOpen={nothing} />;
}

test('a new wish takes a category as the pair writes it, and its draft goes once it is in the list', async () => {
  const state = pairState({ wishCategories: { me: [], partner: ['На лето'] } });
  const app = await mountScreen(<Adding />, { state, reducedMotion: true });
  expect(button('Сохранить')).toBeDisabled();
  fireEvent.changeText(screen.getByLabelText('Название желания'), 'Каяк');
  press('Категория желания: Не выбрана');
  press('Создать категорию');
  fireEvent.changeText(screen.getByLabelText('Название категории'), ' на  ЛЕТО');
  press('Создать');
  expect(button('Категория желания: На лето')).toBeOnTheScreen();

  press('Сохранить');
  await waitFor(() => expect(app.state().wishes).toMatchObject([{ title: 'Каяк', category: 'На лето' }]));
  expect(app.deviceValues.get(wishDraftKey('new', false))).toBeNull();
});

test('what is typed in a wish that the partner deletes is kept after a question', async () => {
  const onClose = jest.fn();
  const editor = (onSave: (saved: Wish) => void) => (
    <WishEditor initial={wish()} onSave={onSave} onClose={onClose} />
  );
  const saved = jest.fn();
  const app = await mountScreen(editor(saved), {
    state: pairState({ wishes: [wish()] }),
    reducedMotion: true,
  });
  fireEvent.changeText(screen.getByLabelText('Описание желания'), 'В июне');
  app.partner({ type: 'WISH_DELETE', id: 'sea' });
  expect(screen.getByText('Изменить желание')).toBeOnTheScreen();
  expect(screen.getByRole('alert')).toHaveTextContent(/Этого желания больше нет/);
  await act(async () => void dispatchAndroidBack());
  expect(screen.getByText('Этого желания больше нет')).toBeOnTheScreen();
  await act(async () => fireEvent.press(screen.getAllByText('Сохранить').at(-1) as never));
  await waitFor(() => expect(saved.mock.calls[0]?.[0]).toMatchObject({ description: 'В июне' }));
  expect(onClose).not.toHaveBeenCalled();
});

function measuredPictures() {
  jest.spyOn(Image, 'getSize').mockImplementation((_, answer) => answer?.(800, 400) as never);
  jest
    .spyOn(Image, 'resolveAssetSource')
    .mockReturnValue({ uri: 'cabin', width: 800, height: 400, scale: 1 });
}

test('a wish that the partner deletes under an idle editor is not said to be saved', async () => {
  measuredPictures();
  const [onSave, onClose] = [jest.fn(), jest.fn()];
  const stored = wish({ imageKey: 'cabin' });
  const app = await mountScreen(<WishEditor initial={stored} onSave={onSave} onClose={onClose} />, {
    state: pairState({ wishes: [stored] }),
    reducedMotion: true,
  });
  expect(screen.getByRole('slider', { name: 'Выбор области фото' })).toBeOnTheScreen();
  app.partner({ type: 'WISH_DELETE', id: 'sea' });
  await act(async () => press('Сохранить'));
  await waitFor(() => expect(onClose).toHaveBeenCalled());
  expect(onSave).not.toHaveBeenCalled();
  expect(app.toasts).toEqual(['Этого желания больше нет.']);
});

test('the crop window leaves a draft only once it has been moved', async () => {
  measuredPictures();
  const stored = wish({ imageKey: 'cabin' });
  const app = await mountScreen(<WishEditor initial={stored} onSave={nothing} onClose={nothing} />, {
    state: pairState({ wishes: [stored] }),
  });
  const draft = () => app.deviceValues.get(wishDraftKey(stored.id, true));
  const cropWindow = screen.getByRole('slider', { name: 'Выбор области фото' });
  await act(() => new Promise((rested) => setTimeout(rested, 400)));
  expect(draft()).toBeNull();

  fireEvent(cropWindow, 'accessibilityAction', { nativeEvent: { actionName: 'increment' } });
  screen.unmount();
  expect(JSON.parse(draft() ?? '').fields.imageCrop).toEqual({ scale: 1.2, x: 0, y: 0, aspectRatio: 2 });
});

test('the gallery returns to all wishes when the chosen category has lost its last one', async () => {
  const wishes = [wish({ category: 'Поездки' }), wish({ id: 'book', title: 'Книга', category: 'Вещи' })];
  const app = await mountScreen(<Gallery />, { state: pairState({ wishes }) });
  expect(screen.queryByRole('tab', { name: 'Категория: Без категории' })).toBeNull();
  fireEvent.press(screen.getByRole('tab', { name: 'Категория: Вещи' }));
  expect(screen.queryByText('Выходные у моря')).toBeNull();

  app.partner({ type: 'WISH_DELETE', id: 'book' });
  expect(screen.getByRole('tab', { name: 'Категория: Все', selected: true })).toBeOnTheScreen();
  expect(screen.getByText('Выходные у моря')).toBeOnTheScreen();
});

test('a wish comes true with confetti, returns without, and is deleted after a question', async () => {
  const onClose = jest.fn();
  const app = await mountScreen(
    <WishDetails id="sea" onClose={onClose} onEdit={nothing} onSent={nothing} />,
    {
      state: pairState({ wishes: [wish({ imageKey: 'cabin' })] }),
      reducedMotion: true,
    },
  );
  const confetti = () => screen.queryByTestId('celebration-confetti', { includeHiddenElements: true });
  press('Это сбылось!');
  expect(confetti()).toBeOnTheScreen();
  expect(button('Сохранить момент')).toBeOnTheScreen();
  expect(button('Изменить')).toBeNull();
  press('Вернуть в желания');
  expect(confetti()).toBeNull();

  press('Удалить');
  expect(app.state().wishes).toHaveLength(1);
  fireEvent.press(screen.getAllByText('Удалить').at(-1) as never);
  expect(app.state().wishes).toEqual([]);
  expect(onClose).toHaveBeenCalledTimes(1);
  expect(app.toasts).toEqual(['Желание удалено.']);
});
