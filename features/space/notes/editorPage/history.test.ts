import { createHistory } from './history';

const titled = (title: string) => ({ title, nodes: [] });

function stepsOf(edits: [kind: string, at: number][]): number {
  let now = 0;
  const history = createHistory(titled(''), () => now);
  for (const [index, [kind, at]] of edits.entries()) {
    now = at;
    history.record(titled(String(index)), kind, undefined);
  }
  let steps = 0;
  while (history.move('undo')) steps += 1;
  return steps;
}

const typed = (at: number): [string, number] => ['input:insertText', at];

test.each<[string, [string, number][], number]>([
  ['typing without a pause', [typed(0), typed(699), typed(1398)], 1],
  ['a pause', [typed(0), typed(700)], 2],
  ['typing, then deleting', [typed(0), ['input:deleteContentBackward', 1]], 2],
  ['more than the history holds', Array(100).fill(['action', 0]), 79],
])('steps to undo after %s', (_, edits, steps) => {
  expect(stepsOf(edits)).toBe(steps);
});
