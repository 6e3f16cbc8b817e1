import { readFileSync } from 'node:fs';
import { bareOfMetadata } from './bareOfMetadata';

const file = (name: string) => readFileSync(`media/photos/testing/${name}`).toString('latin1');
const added = (text: string) => `${text}Pixel, Moscow`;

test.each([
  ['a JPEG', file('camera.jpg'), 'kept'],
  ['a JPEG with a film after it', added(file('camera.jpg')), 'kept'],
  [
    'a JPEG with stray bytes between its segments',
    file('camera.jpg').replace('\xff\xdb', '\0\0\xff\xdb'),
    'lost',
  ],
  ['a JPEG with a segment of an unknown kind', file('camera.jpg').replace('\xff\xe1', '\xff\xe5'), 'kept'],
  ['a PNG that is turned by its description', file('turned.png'), 'lost'],
  ['a WebP', file('still.webp'), 'kept'],
  ['a WebP that is turned by its description', file('turned.webp'), 'lost'],
  ['a WebP that moves, with bytes at its end', added(file('moving.webp')), 'kept'],
  ['a GIF that moves', file('moving.gif'), 'kept'],
  ['a GIF without its last byte', file('moving.gif').slice(0, -1), 'kept'],
  ['a GIF that breaks off', file('moving.gif').slice(0, -9), 'lost'],
])('%s tells nothing of the camera', (_, whole, outcome) => {
  const bare = bareText(whole);
  expect(bare === undefined ? 'lost' : 'kept').toBe(outcome);
  expect(bare ?? '').not.toMatch(/Pixel|GPS|Moscow/);
  if (bare) expect(bareText(bare)).toBe(bare);
});

test('a picture that moves goes on moving', () => {
  expect(bareText(file('moving.webp'))?.match(/ANMF/g)).toHaveLength(2);
  expect(bareText(file('moving.gif'))).toMatch(/NETSCAPE2.0.*,.*,.*;$/s);
});

const bytes = (...parts: (string | number[])[]) =>
  Uint8Array.from(
    parts.flatMap((part) =>
      typeof part === 'string' ? [...part].map((letter) => letter.charCodeAt(0)) : part,
    ),
  );
const bareText = (...parts: (string | number[])[]) => {
  const bare = bareOfMetadata(bytes(...parts));
  return bare && Buffer.from(bare).toString('latin1');
};
const text = (...parts: (string | number[])[]) => Buffer.from(bytes(...parts)).toString('latin1');

// Two entries, both in the byte order of most phones: how the picture is turned, and where it was taken.
const exif = (turned: number) =>
  text(
    ...['Exif\0\0', 'II*\0', [8, 0, 0, 0], [2, 0]],
    [0x12, 0x01, 3, 0, 1, 0, 0, 0, turned, 0, 0, 0],
    [0x25, 0x88, 4, 0, 1, 0, 0, 0, 38, 0, 0, 0],
    'GPS 55.75',
  );
const segment = (marker: number, content: string) => text([0xff, marker, 0, content.length + 2], content);
const start = [0xff, 0xd8];
const end = [0xff, 0xd9];
const colours = segment(0xe2, 'ICC_PROFILE\0');
const scan = segment(0xda, 'scan') + text([1, 0xff, 0, 2, 0xff, 0xd0, 3]);

test.each([
  [
    'lying on its side',
    exif(6),
    segment(
      0xe1,
      text('Exif\0\0MM\0*', [0, 0, 0, 8, 0, 1], [1, 0x12, 0, 3, 0, 0, 0, 1, 0, 6], Array(6).fill(0)),
    ),
  ],
  ['upright', exif(1), ''],
  ['with a broken description', 'Exif\0\0II*\0\xff\xff', ''],
])('a JPEG %s keeps only how it is turned', (_, described, left) => {
  const place =
    segment(0xe1, 'http://ns.adobe.com/xap GPS') + segment(0xed, 'Moscow') + segment(0xfe, 'home');
  const whole = [segment(0xe1, described), place, colours, scan, colours, scan, end, 'film with GPS'];
  expect(bareText(start, ...whole)).toBe(text(start, left, colours, scan, colours, scan, end));
  // One that breaks off has a description all the same.
  expect(bareText(start, segment(0xe1, described), scan)).toBe(text(start, left, scan));
});

test('PNG and WebP lose it as well, and what is unknown is left to the encoder', () => {
  const chunk = (name: string, content: string) => text([0, 0, 0, content.length], name, content, 'sum!');
  const png = ['\x89PNG\r\n\x1a\n', chunk('IHDR', 'size'), chunk('IDAT', 'rows'), chunk('IEND', '')] as const;
  expect(bareText(png[0], png[1], chunk('eXIf', 'GPS'), png[2], chunk('iTXt', 'GPS'), png[3])).toBe(
    text(...png),
  );

  const part = (name: string, content: string) =>
    text(name, [content.length, 0, 0, 0], content, content.length % 2 ? '\0' : '');
  const webp = (flags: number, ...parts: string[]) => {
    const content = ['WEBP', part('VP8X', text([flags], '\0\0\0 size ')), ...parts].join('');
    return text('RIFF', [content.length, 0, 0, 0], content);
  };
  expect(bareText(webp(0b11100, part('VP8 ', 'rows'), part('EXIF', 'GPS'), part('XMP ', 'GPS!')))).toBe(
    webp(0b10000, part('VP8 ', 'rows')),
  );
  for (const unknown of ['GIF89a', '', '\x89PNG broken', 'BM']) expect(bareText(unknown)).toBeUndefined();
});
