import { render, screen } from '@testing-library/react-native';
import type { TextStyle } from 'react-native';
import { Txt } from './Txt';

const withoutSpareBlanks = { whiteSpace: 'pre-line' } as TextStyle;

test('a browser need not keep every blank of a text of fifty pages, also when more stands beside it', () => {
  const long = 'გამარჯობა '.repeat(600);
  render(
    <>
      <Txt>
        {long}
        <Txt>12:00</Txt>
      </Txt>
      <Txt>Привет</Txt>
    </>,
  );
  expect(screen.getByText(long, { exact: false })).toHaveStyle(withoutSpareBlanks);
  expect(screen.getByText('Привет')).not.toHaveStyle(withoutSpareBlanks);
});
