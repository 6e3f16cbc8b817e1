/*
 * Mounts `ActivitySheet` around a prompt card and uses it as a person would: pressing, typing,
 * going back. Most tests build on `open`, which mounts the screen, and `choose`, which opens the
 * menu, presses a row and waits until the menu has gone. The results are read from the screen and
 * from the state, toasts and account that `mountScreen` gives back. Timers are fake, so an
 * animation moves on only when a test advances the clock or waits for something.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { Dimensions, StyleSheet, View } from 'react-native';
import { useReanimatedKeyboardAnimation } from 'react-native-keyboard-controller';
import { getAnimatedStyle, makeMutable } from 'react-native-reanimated';
import { cloudCall } from '@/cloud/deviceCloud';
import { catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { mountScreen } from '@/host/testing/mountScreen';
import { ActivitySheetHost } from '@/ui/activity/activityContexts';
import { dispatchAndroidBack } from '@/ui/viewport/backRegistry';
import { ActivitySheet, type ActivitySheetProps } from './ActivitySheet';
import { feedbackSource } from './feedbackSource';

// Only `cloudCall` is replaced, so that a test can decide what the cloud answers. The rest of the
// module stays real.
jest.mock('@/cloud/deviceCloud', () => ({
  ...jest.requireActual('@/cloud/deviceCloud'),
  cloudCall: jest.fn(),
}));

type Props = Partial<ActivitySheetProps>;

/**
 * Taken from the catalogue, because the frame looks the material up by this id. The feedback test
 * expects the screen `question` for it.
 */
const question = {
  kind: 'game',
  id: catalogueMaterials.find(({ format }) => format === 'text')?.id ?? '',
} as const;

const frame = (props: Props) => (
  <ActivitySheet materialTitle="Вопрос" onClose={() => {}} {...props}>
    <ActivityPromptCard title="Вопрос" category="Каждый день" />
  </ActivitySheet>
);
const open = (props: Props) => mountScreen(frame(props), { reducedMotion: true });
const button = (name: string) => screen.getByRole('button', { name });

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

/**
 * 200 ms is longer than the closing fade, which takes 70 ms with reduced motion and 120 ms
 * without.
 */
async function menuGone() {
  await act(() => jest.advanceTimersByTimeAsync(200));
  expect(screen.queryAllByRole('menuitem')).toHaveLength(0);
}

async function choose(name: string) {
  fireEvent.press(button('Меню активности'));
  // A double tap does it once.
  fireEvent.press(screen.getByRole('menuitem', { name }));
  // The row is still mounted here, since the menu is only fading out, but `close` in `ActionMenu`
  // returns early.
  fireEvent.press(screen.getByRole('menuitem', { name }));
  await menuGone();
}

// The last column says whether the bookmark is in the header. A question has it in the menu, a
// date in the header, and `feedbackOnly` removes it from both.
test.each<[Props, string[], boolean]>([
  [{ favorite: question }, ['Поделиться', 'Обратная связь', 'В избранное'], false],
  [{ favorite: { kind: 'date', id: 'date-1' } }, ['Поделиться', 'Обратная связь'], true],
  [{ favorite: { kind: 'date', id: 'date-1' }, feedbackOnly: true }, ['Обратная связь'], false],
])('the menu for %j', async (props, entries, bookmarkInHeader) => {
  await open(props);
  // Rows of the menu have the role `menuitem`, so a button with this name can only be the one in
  // the header.
  expect(screen.queryByRole('button', { name: 'В избранное' }) !== null).toBe(bookmarkInHeader);
  fireEvent.press(button('Меню активности'));
  expect(screen.getAllByRole('menuitem').map((row) => row.props.accessibilityLabel)).toEqual(entries);
});

test('the menu keeps a favourite, and goes before the activity does', async () => {
  const onClose = jest.fn();
  const app = await open({ favorite: question, onClose });
  await choose('В избранное');
  // `toMatchObject` allows the stored entry to have more fields than `question`, but not a second
  // entry in the list.
  expect(app.state().favoriteActivities).toMatchObject([question]);

  fireEvent.press(button('Меню активности'));
  act(() => void dispatchAndroidBack());
  await menuGone();
  // The first back was used up by the menu. The second finds nothing over the activity and closes
  // the activity itself.
  expect(onClose).not.toHaveBeenCalled();
  act(() => void dispatchAndroidBack());
  await waitFor(() => expect(onClose).toHaveBeenCalledTimes(1));
});

test('an activity is shared with its text', async () => {
  const app = await open({ materialText: 'Подробности' });
  await choose('Поделиться');
  fireEvent.press(screen.getByRole('button', { name: /диалог/i }));
  await waitFor(() => expect(app.state().messages.at(-1)?.text).toBe('Вопрос\n\nПодробности'));
});

test('a comment belongs to its activity, outlives a failure and is sent once', async () => {
  // The first answer has no `ok` and counts as a failure, the second as a success.
  const call = jest.mocked(cloudCall).mockResolvedValueOnce({}).mockResolvedValueOnce({ ok: true });
  const app = await open({ favorite: question });
  const field = () => screen.getByLabelText('Твой отзыв');
  await choose('Обратная связь');
  // Blanks alone are trimmed to nothing, so there is nothing to send.
  fireEvent.changeText(field(), '  ');
  expect(button('Отправить отзыв')).toBeDisabled();
  fireEvent.changeText(field(), ' Здорово ');
  // Another title makes another `commentKey`, so the field is empty although the page is still
  // open.
  screen.rerender(frame({ materialTitle: 'Другой' }));
  expect(field()).toHaveDisplayValue('');
  // The new key makes React throw the old tree away and mount a new one, so the comment can't have
  // survived in the state of a component.
  screen.rerender(<View key="restarted">{frame({ favorite: question })}</View>);
  await choose('Обратная связь');
  expect(field()).toHaveDisplayValue(' Здорово ');

  fireEvent.press(button('Отправить отзыв'));
  await screen.findByText('Не удалось отправить отзыв. Попробуй ещё раз.');
  const again = button('Отправить отзыв');
  // Both presses come in one `act`, before a render could disable the button. What holds the
  // second one back can't depend on the button's look.
  act(() => {
    fireEvent.press(again);
    fireEvent.press(again);
  });
  await waitFor(() => expect(app.toasts).toEqual(['Спасибо за обратную связь, учтём.']));
  // The failed sending and the one that succeeded. A third call would mean that both presses were
  // sent.
  expect(call).toHaveBeenCalledTimes(2);
  expect(call).toHaveBeenLastCalledWith(
    'feedback',
    { materialTitle: 'Вопрос', text: 'Здорово', screen: 'question', materialId: question.id },
    app.account.session?.user.id,
  );
  expect(screen.queryByLabelText('Твой отзыв')).toBeNull();
});

// Each value is refused as a material's id, and the screen `elsewhere` adds nothing either, so the
// result is an empty object.
test.each(['a b', 'a.b', 'я', '', 'a'.repeat(161), 7])('feedback names no material by %j', (materialId) => {
  expect(feedbackSource({ screen: 'elsewhere', materialId })).toEqual({});
});

// Going from 2 to 3 ends the hint, and coming back to 2 doesn't bring it back. The empty `View`
// unmounts the frame, so the showing at 4 starts anew.
test('how to swipe is told until another card was reached, and again at the next showing', async () => {
  const at = (stackPosition: number) => frame({ navigation: { stackPosition } });
  await open({ navigation: { stackPosition: 2 } });
  expect(screen.getByRole('heading', { name: 'Шаг к близости' })).toBeOnTheScreen();
  expect(screen.getByText('Листай')).toBeOnTheScreen();
  screen.rerender(at(3));
  screen.rerender(at(2));
  expect(screen.queryByText('Листай')).toBeNull();
  screen.rerender(<View />);
  screen.rerender(at(4));
  expect(screen.getByText('Листай')).toBeOnTheScreen();
});

// With a host above it, `ActivitySheet` returns its children without `ActivityFrame`, so there is
// no header and no menu button.
test('inside a host only the content is drawn', async () => {
  await mountScreen(<ActivitySheetHost value>{frame({})}</ActivitySheetHost>);
  expect(screen.getByText('Вопрос')).toBeOnTheScreen();
  expect(screen.queryByRole('button', { name: 'Меню активности' })).toBeNull();
});

test('on a low phone the question rises above the field in which it is answered, and is set smaller', async () => {
  const window = Dimensions.get('window');
  Dimensions.set({ window: { ...window, width: 360, height: 640 } });
  // Moves the keyboard without a real one. The library counts its height upwards as negative: 0 is
  // closed, and -300 is a keyboard 300 high.
  const keyboard = makeMutable(0);
  jest
    .mocked(useReanimatedKeyboardAnimation)
    .mockReturnValue({ height: keyboard, progress: makeMutable(0) } as never);
  await open({});
  // How far the cards are shifted; a negative number means up.
  const rise = () => {
    const cards = getAnimatedStyle(screen.getByTestId('activity-cards') as never);
    return (cards as { transform: [{ translateY: number }] }).transform[0].translateY;
  };
  const room = () => StyleSheet.flatten(screen.getByTestId('activity-card-copy').props.style).height;
  const whole = Number(room());
  expect(rise()).toBeCloseTo(0);
  await act(async () => keyboard.set(-300));
  // Shorter than the 80 ms of `STILL`: the cards have already risen, while the text waits for the
  // keyboard to stand still. The 200 ms further down are enough for the text to be laid out anew.
  await act(() => jest.advanceTimersByTimeAsync(50));
  expect(rise()).toBeLessThan(-60);
  await act(() => jest.advanceTimersByTimeAsync(200));
  expect(room()).toBeLessThan(whole - 40);
  // The window's size is shared by the whole test file, so it is put back.
  act(() => Dimensions.set({ window }));
});
