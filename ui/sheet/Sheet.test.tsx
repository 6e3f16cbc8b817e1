import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react-native';
import { createRef, useContext, useLayoutEffect } from 'react';
import { Keyboard, Modal, ScrollView, Text } from 'react-native';
import { useReanimatedKeyboardAnimation } from 'react-native-keyboard-controller';
import { getAnimatedStyle, makeMutable } from 'react-native-reanimated';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { useArticleLayout } from '@/ui/activity/useArticleLayout';
import { Sheet } from './Sheet';
import { SheetDecoration } from './sheetDecoration';
import type { SheetCloseHandle } from './useSheetClose';

const pressBack = () => act(() => screen.UNSAFE_getAllByType(Modal).at(-1)?.props.onRequestClose());

test('the back key puts the keyboard away first, and then closes the topmost sheet', () => {
  const closed: string[] = [];
  render(
    <Sheet visible title="Заметка" onClose={() => closed.push('note')}>
      <Sheet visible title="Удалить?" onClose={() => closed.push('question')} />
    </Sheet>,
  );
  let typing = true;
  jest.spyOn(Keyboard, 'isVisible').mockImplementation(() => typing);
  jest.spyOn(Keyboard, 'dismiss').mockImplementation(() => {
    typing = false;
  });
  pressBack();
  expect(closed).toEqual([]);
  pressBack();
  expect(closed).toEqual(['question']);
});

test('an owner closes its sheet past everything that would keep it', () => {
  const handle = createRef<SheetCloseHandle>();
  const events: string[] = [];
  render(
    <Sheet
      visible
      full
      closeHandle={handle}
      beforeClose={() => events.push('asked')}
      onClose={() => events.push('closed')}
    />,
  );
  fireEvent.press(screen.getByRole('button', { name: 'Закрыть' }));
  expect(events).toEqual(['asked']);
  act(() => handle.current?.dismiss(() => events.push('after')));
  act(() => handle.current?.dismiss(() => events.push('again')));
  expect(events).toEqual(['asked', 'closed', 'after']);
});

test('the buttons of the cards stand in the band, and keep their places when they change', () => {
  const sheet = (first: string) => (
    <Sheet visible full activityChrome onClose={() => {}}>
      <ActivityActions>
        <Text>{first}</Text>
      </ActivityActions>
      <ActivityActions>
        <Text>Пропустить</Text>
      </ActivityActions>
      <ActivityActions order={-1}>
        <Text>Ответить</Text>
      </ActivityActions>
    </Sheet>
  );
  const buttons = () => {
    const band = within(screen.getByTestId('activity-bottom-actions'));
    return band.getAllByText(/./).map((text) => text.props.children);
  };
  const { rerender } = render(sheet('Подробнее'));
  expect(buttons()).toEqual(['Ответить', 'Подробнее', 'Пропустить']);
  rerender(sheet('Свернуть'));
  expect(buttons()).toEqual(['Ответить', 'Свернуть', 'Пропустить']);
});

function Thrower() {
  const decorate = useContext(SheetDecoration);
  useLayoutEffect(() => {
    decorate?.(<Text>Конфетти</Text>);
    return () => decorate?.(null);
  }, [decorate]);
  return null;
}

test('what is thrown deep inside flies over the buttons, and goes with whoever has thrown it', () => {
  const sheet = (won: boolean) => (
    <Sheet visible full footer={<Text>Готово</Text>} onClose={() => {}}>
      {won && <Thrower />}
    </Sheet>
  );
  render(sheet(true));
  const last = () => screen.UNSAFE_getAllByType(Text).at(-1)?.props.children;
  expect(last()).toBe('Конфетти');
  screen.rerender(sheet(false));
  expect(last()).toBe('Готово');
});

function Page() {
  useArticleLayout();
  return null;
}

const form = <Sheet visible full footer={<Text>Сохранить</Text>} onClose={() => {}} />;
const task = (
  <Sheet visible full activityCards stableActivity onClose={() => {}}>
    <Page />
  </Sheet>
);

test.each([
  ['open, a form ends above its buttons', form, -300, 112],
  ['open, a page among the cards ends above it', task, -300, 300],
  ['closed, a form goes on under them', form, 0, 0],
])('while the keyboard is %s', async (_, sheet, height, marginBottom) => {
  jest
    .mocked(useReanimatedKeyboardAnimation)
    .mockReturnValue({ height: makeMutable(height), progress: makeMutable(0) } as never);
  render(sheet);
  const layout = { width: 360, height: 84 };
  const controls = screen.queryByTestId('activity-bottom-controls');
  if (controls) fireEvent(controls, 'layout', { nativeEvent: { layout } });
  const scroller = screen.UNSAFE_getByType(ScrollView);
  await waitFor(() => expect(getAnimatedStyle(scroller as never)).toMatchObject({ marginBottom }));
});
