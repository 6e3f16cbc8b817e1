/*
 * Passes raw page bytes to `pageText` and checks that the encoding named in the header, or else in
 * the markup, decides how the letters are read. The last test goes through `loadLinkPreview` with
 * a fake fetch, where a title of replacement characters only gives way to the host name.
 */
import { loadLinkPreview } from './linkPreview';
import { pageText } from './pageText';

/** «Дом» in three encodings. */
const written = {
  'windows-1251': [0xc4, 0xee, 0xec],
  'koi8-r': [0xe4, 0xcf, 0xcd],
  'utf-8': [0xd0, 0x94, 0xd0, 0xbe, 0xd0, 0xbc],
};
const page = (letters: number[], head = '') =>
  Uint8Array.from([...Buffer.from(`${head}<title>`), ...letters]);

test('a page is read as it says that it is written, also where the engine knows UTF-8 only', () => {
  const { TextDecoder } = globalThis;
  // Throws for every name but UTF-8, so the two Cyrillic encodings can only come out right through
  // the tables in `pageText`.
  globalThis.TextDecoder = class extends TextDecoder {
    constructor(charset = 'utf-8') {
      if (charset !== 'utf-8') throw new RangeError(`Unknown encoding: ${charset}`);
      super();
    }
  } as typeof TextDecoder;
  try {
    for (const [charset, letters] of Object.entries(written)) {
      expect(pageText(page(letters), `text/html; charset=${charset}`)).toBe('<title>Дом');
      expect(pageText(page(letters, `<meta charset="${charset}">`), 'text/html')).toContain('<title>Дом');
    }
    // Without a table for big5 the decoder throws, and the page is read as UTF-8 instead.
    expect(pageText(page(written['utf-8']), 'text/html; charset=big5')).toBe('<title>Дом');
  } finally {
    globalThis.TextDecoder = TextDecoder;
  }
});

test('a title that was decoded in the wrong way is none', async () => {
  const preview = await loadLinkPreview('https://old.example/', async (url) => ({
    ok: true,
    url,
    headers: new Headers({ 'content-type': 'text/html' }),
    text: async () => '<title>\uFFFD\uFFFD\uFFFD</title>',
  }));
  expect(preview).toMatchObject({ title: 'old.example', preview: 'unavailable' });
});
