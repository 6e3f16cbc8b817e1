import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { Dimensions } from 'react-native';
import { FontScaleProvider } from './FontScaleProvider';
import { GlassInput } from './GlassInput';
import { Txt } from './Txt';

function Page() {
  const [text, setText] = useState('');
  return (
    <>
      <Txt>Что взять с собой?</Txt>
      <GlassInput aria-label="Ответ" value={text} onChangeText={setText} />
    </>
  );
}

test('in other letters every text is laid out anew, and what was being written stays', () => {
  render(<Page />, { wrapper: FontScaleProvider });
  fireEvent.changeText(screen.getByLabelText('Ответ'), 'Термос');
  const parts = () => [screen.getByText('Что взять с собой?'), screen.getByLabelText('Ответ')];
  const before = parts();
  const stayed = () => parts().map((part, place) => part === before[place]);

  const window = Dimensions.get('window');
  act(() => Dimensions.set({ window: { ...window, width: 2 * window.width } }));
  expect(stayed()).toEqual([true, true]);
  act(() => Dimensions.set({ window: { ...window, fontScale: 1.3 } }));
  expect(stayed()).toEqual([false, false]);
  expect(screen.getByLabelText('Ответ')).toHaveProp('value', 'Термос');
});
