import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { InvertedList } from './invertedList';

const TALL = 1400;
const ROW = 48;
const stay = () => {};

const talk = (length: number) => Array.from({ length }, (_, index) => ({ id: `${length - index}` }));

function list(length: number) {
  return (
    <InvertedList
      testID="talk"
      rows={talk(length)}
      renderRow={({ id }) => <Text>{`message ${id}`}</Text>}
      padding={{ top: 0, bottom: 0, sides: 0 }}
      follows
      windowSize={5}
      onScroll={stay}
      onViewport={stay}
      onContent={stay}
      onDrag={stay}
    />
  );
}

/**
 * Sends the layout events that a phone sends after every change. A list that fits on the screen never scrolls,
 * so there is no scroll event.
 */
async function layOut(length: number) {
  const layout = (y: number, height: number) => ({
    nativeEvent: { layout: { x: 0, y, width: 400, height } },
  });
  await act(async () => {
    for (let index = 0; index < length; index += 1) {
      const row = screen.queryByText(`message ${length - index}`);
      if (row) fireEvent(row, 'layout', layout(index * ROW, ROW));
    }
    fireEvent(screen.getByTestId('talk'), 'layout', layout(0, TALL));
    fireEvent(screen.getByTestId('talk'), 'contentSizeChange', 400, length * ROW);
    await jest.advanceTimersByTimeAsync(200);
  });
}

test('in a short talk on a tall screen no message is missing', async () => {
  jest.useFakeTimers();
  render(list(12));
  for (let turn = 0; turn < 3; turn += 1) await layOut(12);
  for (let length = 12; length <= 28; length += 1) {
    screen.rerender(list(length));
    await layOut(length);
    expect(screen.getAllByText(/^message/)).toHaveLength(length);
  }
  jest.useRealTimers();
});
