/*
 * Checks that the greeting button is there to press and that the start button leads on.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { mountScreen } from '@/host/testing/mountScreen';
import { WelcomeScreen } from './WelcomeScreen';

test('the first page greets, and leads on', async () => {
  const onStart = jest.fn();
  await mountScreen(<WelcomeScreen onStart={onStart} onLogin={() => {}} />);
  fireEvent.press(screen.getByRole('button', { name: 'Поздороваться с Kerno' }));
  fireEvent.press(screen.getByRole('button', { name: 'Начать' }));
  // Exactly one call also shows that pressing the greeting doesn't start the onboarding.
  expect(onStart).toHaveBeenCalledTimes(1);
});
