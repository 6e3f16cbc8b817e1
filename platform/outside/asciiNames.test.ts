import { createRequire } from 'node:module';
import { withAsciiNames } from './asciiNames';

/** The `URL` that Expo gives to phones. */
const { URL: PhoneUrl } = createRequire(require.resolve('expo/package.json'))('whatwg-url-minimum');
const CompleteUrl = withAsciiNames(PhoneUrl);

const written = (Kind: typeof URL, address: string, base?: string) => {
  try {
    return new Kind(address, base).href;
  } catch {
    return 'refused';
  }
};

test.each([
  ['https://Пример.РФ/путь?а=б#в'],
  ['https://сайт.москва./x'],
  ['https://münchen。de/faß'],
  ['HTTP://User:pa ss@Example.com:80/a/../b c'],
  ['../б?x=1', 'https://пример.рф/a/b/c'],
  ['mailto:a@б.рф'],
  ['https://a b.com'],
  ['не ссылка'],
])('a phone writes %p as a browser does', (...link: string[]) => {
  const [address = '', base] = link;
  expect(written(CompleteUrl, address, base)).toBe(written(URL, address, base));
});
