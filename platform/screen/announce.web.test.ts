/*
 * Follows the lines of the live region through time, with a small fake document in place of a real
 * one. Each line lives for 3000 ms from its own announcement.
 */
import { announce } from './announce.web';

test('all that happens at once is read out, and does not stay in the page', () => {
  jest.useFakeTimers();
  type Line = { textContent: string; remove: () => void };
  let lines: Line[] = [];
  const element = () => {
    const made = {
      textContent: '',
      style: {},
      setAttribute: () => {},
      // Every fake element shares this one list. The region itself never enters it, since the
      // body's `append` does nothing.
      append: (line: Line) => void lines.push(line),
      remove: () => {
        lines = lines.filter((line) => line !== made);
      },
    };
    return made;
  };
  Object.assign(globalThis, { document: { createElement: element, body: { append: () => {} } } });
  const shown = () => lines.map(({ textContent }) => textContent);

  announce('Анна: Привет');
  announce('Анна: ❤️ на «Доброе утро»');
  expect(shown()).toHaveLength(2);
  jest.advanceTimersByTime(2000);
  announce('Анна: Ты где?');
  jest.advanceTimersByTime(2000);
  // At 4000 ms the first two went 1000 ms ago; the third, added at 2000, stays until 5000.
  expect(shown()).toEqual(['Анна: Ты где?']);
  jest.advanceTimersByTime(2000);
  expect(shown()).toEqual([]);
  jest.useRealTimers();
});
