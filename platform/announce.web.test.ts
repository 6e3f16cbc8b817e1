import { announce } from './announce.web';

test('what has been read out does not stay in the page', () => {
  jest.useFakeTimers();
  type Line = { textContent: string; remove: () => void };
  let lines: Line[] = [];
  const element = () => {
    const made = {
      textContent: '',
      style: {},
      setAttribute: () => {},
      replaceChildren: (...next: Line[]) => {
        lines = next;
      },
      remove: () => {
        lines = lines.filter((line) => line !== made);
      },
    };
    return made;
  };
  Object.assign(globalThis, { document: { createElement: element, body: { append: () => {} } } });
  const shown = () => lines.map(({ textContent }) => textContent);

  announce('Анна: Привет');
  jest.advanceTimersByTime(2000);
  announce('Анна: Ты где?');
  jest.advanceTimersByTime(2000);
  expect(shown()).toEqual(['Анна: Ты где?']);
  jest.advanceTimersByTime(2000);
  expect(shown()).toEqual([]);
  jest.useRealTimers();
});
