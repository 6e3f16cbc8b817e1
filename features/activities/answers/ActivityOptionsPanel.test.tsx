/*
 * Checks that a panel with a footer drops its options while the keyboard is open, and keeps the
 * footer.
 */
import { screen } from '@testing-library/react-native';
import { Keyboard } from 'react-native';
import { mountScreen } from '@/host/testing/mountScreen';
import { Txt } from '@/ui/kit/Txt';
import { ActivityOptionsPanel } from './ActivityOptionsPanel';

test('while somebody types an answer, the options don’t lie over the question', async () => {
  const options = <Txt>Обнимешь</Txt>;
  const panel = <ActivityOptionsPanel footer={<Txt>Свой ответ</Txt>}>{options}</ActivityOptionsPanel>;
  await mountScreen(panel);
  expect(screen.getByText('Обнимешь')).toBeOnTheScreen();
  screen.unmount();

  // The spy comes before the second mount, so Keyboard.isVisible already says true at the first
  // render.
  jest.spyOn(Keyboard, 'isVisible').mockReturnValue(true);
  await mountScreen(panel);
  expect(screen.queryByText('Обнимешь')).toBeNull();
  expect(screen.getByText('Свой ответ')).toBeOnTheScreen();
});
