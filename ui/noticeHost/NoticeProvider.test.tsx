import { act, fireEvent, render, screen, within } from '@testing-library/react-native';
import { useContext } from 'react';
import { View } from 'react-native';
import { NoticeContext, type NoticeControl } from '@/ui/notices/noticeContext';
import { NoticeHost } from './NoticeHost';
import { NoticeProvider } from './NoticeProvider';

let notices: NoticeControl | null = null;

function Screen({ layers }: { layers: number[] }) {
  notices = useContext(NoticeContext);
  return layers.map((priority) => (
    <View key={priority} testID={`layer ${priority}`}>
      <NoticeHost priority={priority} />
    </View>
  ));
}

const app = (...layers: number[]) => (
  <NoticeProvider>
    <Screen layers={layers} />
  </NoticeProvider>
);
const push = (text: string, onPress?: () => void) =>
  act(() => notices?.queue.push(text, onPress && { action: { label: 'Открыть', onPress } }));

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('a notice moves to the topmost layer, and back when that closes', () => {
  render(app(100, 101));
  push('Готово');
  expect(screen.getAllByText('Готово')).toHaveLength(1);
  expect(within(screen.getByTestId('layer 101')).getByText('Готово')).toBeVisible();
  screen.rerender(app(100));
  expect(within(screen.getByTestId('layer 100')).getByText('Готово')).toBeVisible();
  screen.rerender(app());
  expect(screen.getByText('Готово')).toBeVisible();
});

test('a notice that moves on is read out once', () => {
  render(app(100));
  push('Готово');
  const live = () => screen.getByRole('status').props['aria-live'];
  screen.rerender(app(100, 101));
  expect(live()).toBe('polite');
  act(() => jest.advanceTimersByTime(1500));
  screen.rerender(app(100));
  expect(live()).toBe('off');
});

test('a screen reader can put a notice away', () => {
  render(app());
  push('Ошибка');
  push('Готово');
  fireEvent(screen.getByRole('alert'), 'accessibilityAction', { nativeEvent: { actionName: 'dismiss' } });
  expect(screen.queryByText('Ошибка')).toBeNull();
  expect(screen.getByText('Готово')).toBeVisible();
});

test('the action of a notice leaves the next one alone', () => {
  const open = jest.fn();
  render(app());
  push('Отправлено', open);
  push('Готово');
  fireEvent.press(screen.getByRole('button', { name: /Открыть/ }));
  expect(open).toHaveBeenCalledTimes(1);
  expect(screen.getByText('Готово')).toBeVisible();
});
