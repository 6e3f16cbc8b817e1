import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { createRef } from 'react';
import { type BirthdayHandle, OnboardingBirthday } from './OnboardingBirthday';

const open = (value?: string) => {
  const onChange = jest.fn();
  render(<OnboardingBirthday value={value} onChange={onChange} />);
  return onChange;
};
const shown = () =>
  screen.getAllByRole('radio', { checked: true }).map((row) => row.props.accessibilityLabel);
const choose = (name: string) => fireEvent.press(screen.getByRole('radio', { name }));
const wheel = (name: string) => screen.getByLabelText(name);
const scroll = (name: string, y: number) => {
  fireEvent.scroll(wheel(name), { nativeEvent: { contentOffset: { y } } });
};
/** By a finger that lets go at once. */
const turn = (name: string, y: number) => {
  fireEvent(wheel(name), 'touchStart');
  scroll(name, y);
  fireEvent(wheel(name), 'touchEnd');
};
const wait = (time: number) => act(() => jest.advanceTimersByTime(time));

beforeEach(() => jest.useFakeTimers());

test('a shorter month and a year without a leap day take their last day', () => {
  const onChange = open('2024-03-31');
  choose('Месяц: Апрель');
  choose('Месяц: Февраль');
  choose('Год: 2023');
  expect(onChange.mock.calls.flat()).toEqual(['2024-04-30', '2024-02-29', '2023-02-28']);
  expect(screen.queryByRole('radio', { name: 'День: 29' })).toBeNull();
});

test('a wheel chooses once it lies still and no finger holds it', () => {
  const onChange = open();
  expect(shown()).toEqual(['День: 1', 'Месяц: Январь', 'Год: 2000']);
  fireEvent(wheel('Месяц'), 'touchStart');
  scroll('Месяц', 100);
  wait(1000);
  expect(onChange).not.toHaveBeenCalled();
  fireEvent(wheel('Месяц'), 'touchEnd');
  wait(139);
  scroll('Месяц', 120);
  wait(139);
  expect(onChange).not.toHaveBeenCalled();
  wait(1);
  expect(onChange.mock.calls).toEqual([['2000-04-01']]);

  // Beyond the end, and back to where it was.
  turn('День', 9999);
  wait(140);
  turn('Месяц', 3 * 46 + 9);
  wait(140);
  expect(onChange.mock.calls).toEqual([['2000-04-01'], ['2000-04-30']]);
});

test('what a busy phone tells late of a turn still counts', () => {
  const onChange = open('2000-05-17');
  turn('Год', 60 * 46);
  wait(400);
  scroll('Год', 70 * 46);
  fireEvent(wheel('Год'), 'momentumScrollEnd', { nativeEvent: { contentOffset: { y: 70 * 46 } } });
  expect(onChange).toHaveBeenLastCalledWith('1970-05-17');
});

test('a screen reader reads past the wheels without turning them, and turns them by its own actions', () => {
  const onChange = jest.fn();
  const handle = createRef<BirthdayHandle>();
  render(<OnboardingBirthday ref={handle} value="1997-05-17" onChange={onChange} />);
  for (const name of ['День', 'Месяц', 'Год']) scroll(name, 9 * 46);
  wait(1000);
  expect([onChange.mock.calls, handle.current?.stop()]).toEqual([[], '1997-05-17']);

  const act = (actionName: string) =>
    fireEvent(screen.getByRole('radio', { name: /Месяц/, checked: true }), 'accessibilityAction', {
      nativeEvent: { actionName },
    });
  act('increment');
  act('increment');
  act('decrement');
  expect(onChange.mock.calls).toEqual([['1997-06-17'], ['1997-07-17'], ['1997-06-17']]);
});

test('who goes on while wheels still turn takes what is in the middle', () => {
  const onChange = jest.fn();
  const handle = createRef<BirthdayHandle>();
  render(<OnboardingBirthday ref={handle} value="2000-01-31" onChange={onChange} />);
  turn('Год', 93 * 46 + 7);
  turn('Месяц', 46);
  expect(handle.current?.stop()).toBe('1993-02-28');
  wait(1000);
  expect(onChange).not.toHaveBeenCalled();
});

test('a wheel that has gone chooses nothing more', () => {
  const onChange = open('2000-05-17');
  const { onScroll } = wheel('Месяц').props;
  screen.unmount();
  onScroll({ nativeEvent: { contentOffset: { y: 0 } } });
  wait(1000);
  expect(onChange).not.toHaveBeenCalled();
});
