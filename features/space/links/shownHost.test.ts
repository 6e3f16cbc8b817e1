/*
 * Checks the host that people see for a link; a shortened one has 30 characters, the ellipsis
 * included.
 */
import { shownHost } from './shownHost';

test.each([
  ['https://www.example.org/a', 'example.org'],
  ['https://online.sberbank.ru.vhod-v-kabinet-dlya-vas.example/', '…od-v-kabinet-dlya-vas.example'],
  ['https://xn--80aswg.xn--p1ai/', 'сайт.рф'],
  // "аррӏе.com" in Cyrillic letters.
  ['https://xn--80ak6aa92e.com/', 'xn--80ak6aa92e.com'],
])('%s belongs to %s', (url, host) => {
  expect(shownHost(url)).toBe(host);
});
