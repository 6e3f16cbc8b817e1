/*
 * Renders the whole application and waits for the heading of its first page.
 */
import { render, screen } from '@testing-library/react-native';
import { App } from './App';

test('the first page shows once the fonts are there', async () => {
  render(<App />);
  expect(await screen.findByRole('heading')).toHaveTextContent('Место для вас двоих');
});
