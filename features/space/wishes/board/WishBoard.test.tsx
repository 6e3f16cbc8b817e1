/*
 * Runs the whole wish board against a test store and checks what gestures and accessibility
 * actions do to a cover. `openBoard` mounts it with two wishes, one of them already placed, and
 * `touch` calls the responder handlers of that cover directly. The tests then compare its style
 * and the recorded actions.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { wish } from '@/features/space/wishes/testing/wish';
import { mountScreen } from '@/host/testing/mountScreen';
import { pairState } from '@/store/testing/pairState';
import { WishBoard } from './WishBoard';

const item = { wishId: 'sea', x: 0.5, y: 0.5, scale: 1, rotation: 0 };
/**
 * Looks the cover up anew at each call, because its props and handlers change with every render.
 */
const cover = () => screen.getByRole('slider', { name: 'Изображение: Выходные у моря' });

// The list of covers below the board draws its further items by a timer.
beforeEach(() => jest.useFakeTimers());

async function openBoard() {
  const wishes = [wish({ imageKey: 'cabin' }), wish({ id: 'book', title: 'Книга', imageKey: 'book' })];
  const app = await mountScreen(<WishBoard onAddWish={() => {}} />, {
    state: pairState({ wishes, wishBoard: [item] }),
    reducedMotion: true,
  });
  fireEvent.press(screen.getByText('Доска желаний'));
  return app;
}

/**
 * `fingers` are the touches still on the screen after the step, so a release passes none.
 */
function touch(step: 'Grant' | 'Start' | 'Move' | 'End' | 'Release' | 'Terminate', ...fingers: number[][]) {
  const touches = fingers.map(([pageX, pageY]) => ({ pageX, pageY }));
  act(() => void cover().props[`onResponder${step}`]({ nativeEvent: { touches } }));
}

test('two fingers size and turn a cover, one goes on without a jump, and the store hears of it once', async () => {
  const app = await openBoard();
  touch('Grant', [200, 200]);
  touch('Start', [200, 200], [240, 200]);
  // The distance between the fingers grows from 40 to 80, which doubles the scale, and their line
  // turns from horizontal to vertical, which is 90 degrees. Their midpoint stays at (220, 200).
  touch('Move', [220, 160], [220, 240]);
  const pinched = cover().props.style;
  touch('End', [220, 240]);
  touch('Move', [220, 240]);
  expect(cover().props.style).toEqual(pinched);
  expect(app.actions).toEqual([]);

  touch('Release');
  expect(app.actions).toMatchObject([{ type: 'WISH_BOARD_UPDATE', patch: { scale: 2, rotation: 90 } }]);
});

test('a gesture that the system takes away leaves the cover where it was', async () => {
  const app = await openBoard();
  touch('Grant', [200, 200]);
  const before = cover().props.style;
  touch('Move', [300, 300]);
  // Proves that the move had an effect, since otherwise the comparison after `Terminate` would
  // pass trivially.
  expect(cover().props.style).not.toEqual(before);
  touch('Terminate');
  expect(cover().props.style).toEqual(before);
  expect(app.actions).toEqual([]);
});

test('a screen reader adds, enlarges and removes covers', async () => {
  const app = await openBoard();
  const perform = (element: ReturnType<typeof cover>, actionName: string) =>
    act(() => element.props.onAccessibilityAction({ nativeEvent: { actionName } }));
  perform(screen.getByRole('button', { name: 'Книга' }), 'activate');
  expect(screen.getByRole('button', { name: 'Книга – на доске' })).toBeOnTheScreen();
  // Seven steps of 1.2 would already give about 3.58, so ten surely reach the limit of 300%. Each
  // step also selects this cover in place of the one just added, so the removal below leaves
  // `book`.
  for (let step = 0; step < 10; step += 1) perform(cover(), 'increment');
  expect(cover()).toHaveAccessibilityValue({ text: '300%' });
  fireEvent.press(screen.getByRole('button', { name: 'Убрать изображение с доски' }));
  expect(app.state().wishBoard).toMatchObject([{ wishId: 'book' }]);
});
