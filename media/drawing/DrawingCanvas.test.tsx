/*
 * Drives the mounted canvas with simulated gestures and compares what `onChange` receives with the
 * exact stored text. This covers the whole way from the points of a finger, through scaling and
 * path writing, to the list with its background entry. The last test renders stored strokes
 * without the canvas.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { State } from 'react-native-gesture-handler';
import { fireGestureHandler, getByGestureTestId } from 'react-native-gesture-handler/jest-utils';
import { Path } from 'react-native-svg';
import { mountScreen } from '@/host/testing/mountScreen';
import { DrawingArtwork } from './DrawingArtwork';
import { DrawingCanvas } from './DrawingCanvas';

/**
 * The place is the same in all three states, so the pen keeps a single point and the stroke
 * becomes a dot.
 */
const draw = (end: State) =>
  act(() =>
    fireGestureHandler(
      getByGestureTestId('drawing-pen'),
      [State.BEGAN, State.ACTIVE, end].map((state) => ({ state, x: 180, y: 90 })),
    ),
  );

test('a drawing is gone on with in its own units, and a cancelled stroke leaves nothing', async () => {
  const before = ['#412329|M0 0H320V300H0Z', '#FFFEFA|M 1.0 2.0'];
  const onChange = jest.fn();
  await mountScreen(<DrawingCanvas initialPaths={before} onChange={onChange} />);
  expect(screen.getByLabelText('Фон: Вишнёвый')).toBeSelected();
  // With a width of 360 the factor is 320 / 360, which takes (180, 90) to the (160, 80) expected
  // below.
  fireEvent(screen.getByLabelText('Холст. Нарисуйте пальцем'), 'layout', {
    nativeEvent: { layout: { width: 360 } },
  });
  fireEvent.press(screen.getByLabelText('Кисть: Красный'));

  draw(State.CANCELLED);
  expect(onChange).not.toHaveBeenCalled();
  draw(State.END);
  expect(onChange).toHaveBeenLastCalledWith([...before, '#FF3C35|M 160.0 80.0 l 0.1 0.1']);

  fireEvent.press(screen.getByLabelText('Отменить штрих'));
  expect(onChange).toHaveBeenLastCalledWith(before);
  // Without strokes the stored form is empty, but the canvas still remembers the chosen
  // background, as the last line checks.
  fireEvent.press(screen.getByLabelText('Очистить холст'));
  expect(onChange).toHaveBeenLastCalledWith([]);
  expect(screen.getByLabelText('Фон: Вишнёвый')).toBeSelected();
});

test('a thumb that touches the canvas ends the line, and leaves what is drawn', async () => {
  const onChange = jest.fn();
  await mountScreen(<DrawingCanvas onChange={onChange} />);
  // The closing event is cancelled but counts two pointers, and that count is looked at first: a
  // line with more than one point is kept.
  const touch = (...places: number[]) =>
    act(() =>
      fireGestureHandler(getByGestureTestId('drawing-pen'), [
        { state: State.BEGAN, x: 10, y: 10 },
        ...places.map((place) => ({ state: State.ACTIVE, x: place, y: place })),
        { state: State.CANCELLED, numberOfPointers: 2 },
      ]),
    );
  // The finger hasn't left (10, 10), so there is only one point and no line to keep.
  touch(10);
  expect(onChange).not.toHaveBeenCalled();
  touch(10, 20);
  // No layout was reported, so the factor is 1. The curve ends at (15, 15), the midpoint, and a
  // straight piece leads on to the last point.
  expect(onChange).toHaveBeenLastCalledWith(['#30302E|M 10.0 10.0 Q 10.0 10.0 15.0 15.0 L 20.0 20.0']);
});

test('a stroke that Android can’t draw is left out', async () => {
  await mountScreen(<DrawingArtwork paths={['#30302E|M 1', '#30302E|M 1 2 L 3 4']} />);
  // "M 1" lacks its second coordinate. The other path must come through unchanged.
  expect(screen.UNSAFE_getAllByType(Path).map(({ props }) => props.d)).toEqual(['M 1 2 L 3 4']);
});
