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

test('letters may lean on each other but in a word without end', () => {
  const endless = 'To'.repeat(2000);
  render(
    <>
      <Txt>
        <Txt>{endless}</Txt>
      </Txt>
      <Txt>{'Привет '.repeat(600)}</Txt>
    </>,
  );
  const kerning = { fontKerning: 'none' } as TextStyle;
  expect(screen.getByText(endless)).toHaveStyle(kerning);
  expect(screen.getByText(/Привет/)).not.toHaveStyle(kerning);
});

test('a browser need not lay out what a preview has no room for', () => {
  render(<Txt lines={2}>{'Привет '.repeat(9000)}</Txt>);
  expect(screen.getByText(/Привет/).props.children).toHaveLength(2000);
});
