import { render } from '@testing-library/react-native';
import { useLayoutEffect } from 'react';
import { useLatest } from './useLatest';

const heard: string[] = [];
const functions = new Set<unknown>();

function Child({ word, say }: { word: string; say: (word: string) => void }) {
  useLayoutEffect(() => {
    functions.add(say);
    say(word);
  }, [word, say]);
  return null;
}

function Parent({ word }: { word: string }) {
  const say = useLatest((said: string) => heard.push(`${word} ${said}`));
  return <Child word={word} say={say} />;
}

test("it stays one function, and a child's layout effect already reaches the new callback", () => {
  render(<Parent word="раз" />).rerender(<Parent word="два" />);
  expect(heard).toEqual(['раз раз', 'два два']);
  expect(functions.size).toBe(1);
});
