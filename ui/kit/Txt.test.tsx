import { render, screen } from '@testing-library/react-native';
import { Txt } from './Txt';

jest.mock('@/platform/screen/laidOutApart', () => jest.requireActual('@/platform/screen/laidOutApart.web'));

test('a browser lays out fifty pages piece by piece, and nothing of them is lost', () => {
  const book = `${'Привет, как дела?\n'.repeat(3000)}${'אa'.repeat(20_000)}`;
  render(<Txt testID="text">{book}</Txt>);
  expect(screen.getByTestId('text')).toHaveTextContent(book);
  const longest = Math.max(...screen.getAllByText(/[аא]/).map(({ children }) => String(children[0]).length));
  expect(longest).toBeLessThanOrEqual(5000);
});

test('a long letter is only cut between its paragraphs', () => {
  const paragraph = `${'Мы гуляли у моря. '.repeat(100)}\n`;
  render(<Txt>{paragraph.repeat(5)}</Txt>);
  const pieces = screen.getAllByText(/моря/).map(({ children }) => String(children[0]));
  expect(pieces.filter((piece) => !piece.endsWith('\n'))).toEqual([]);
});

test('a browser need not lay out what a preview has no room for', () => {
  render(<Txt lines={2}>{'Привет '.repeat(9000)}</Txt>);
  expect(screen.getByText(/Привет/).props.children).toHaveLength(2000);
});
