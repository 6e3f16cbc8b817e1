import { fireEvent, screen } from '@testing-library/react-native';
import { mountScreen } from '@/host/testing/mountScreen';
import { Experience } from './Experience';

test('the tabs of the main screen open on a phone', async () => {
  await mountScreen(<Experience />);
  for (const name of ['Игры', 'Наше', 'Активности']) {
    fireEvent.press(screen.getByRole('tab', { name }));
    expect(await screen.findByRole('tab', { name, selected: true })).toBeOnTheScreen();
  }
});
