/*
 * Checks when the second of two taps at the same point still reaches `onPress`, depending on what
 * the button has become and how much time has passed.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import { View } from 'react-native';
import { Button } from '@/ui/kit/Button';

/**
 * Runs on from case to case, so each first tap comes 1000 ms after the tap before it.
 */
let clock = 0;

test.each([
  ['the same button', { title: 'Ещё' }, 150, 2],
  ['a button that has come in its place', { title: 'Ещё', key: 'new' }, 150, 1],
  ['a button that says something else now', { title: 'Готово' }, 150, 1],
  ['a new button that has just slid in', { title: 'Готово' }, 600, 1],
  ['a new button, after a look at it', { title: 'Готово' }, 750, 2],
])('a second tap on %s', (_what, { key, ...next }: { title: string; key?: string }, later, presses) => {
  const onPress = jest.fn();
  const tap = (after: number) => {
    clock += after;
    fireEvent.press(screen.getByRole('button'), { nativeEvent: { timestamp: clock, pageX: 90, pageY: 700 } });
  };
  render(<Button title="Ещё" onPress={onPress} />, { wrapper: View });
  tap(1000);
  // A new `key` remounts the button and so changes its `useId`, even under the same title.
  screen.rerender(<Button key={key} {...next} onPress={onPress} />);
  tap(later);
  expect(onPress).toHaveBeenCalledTimes(presses);
});
