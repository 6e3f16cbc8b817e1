/*
 * Files go to a running test server in both ways, inside a call as base64 or by a PUT to an
 * address given out beforehand, and are fetched again over plain HTTP. Uploading yields only a
 * reference; `addressOf` turns it into an address by way of the profile. The tests share one
 * server and one phone, so files and the avatar remain from one test to the next.
 */
import { uploadLimit } from '@/server/functions/operations/media';
import { type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';

let server: TestServer;
let phone: Phone;
beforeAll(async () => {
  server = await startTestServer();
  phone = await server.newPhone('Анна');
});
afterAll(() => server.close());

const upload = (content: string, mimeType: string) =>
  phone.call('media', { base64: Buffer.from(content).toString('base64'), mimeType });

/** Where the application would find it, by the reference in its own picture. */
async function addressOf(uri: string): Promise<string> {
  // The answer lists addresses for the pictures it mentions, so the file is made the avatar first.
  // This replaces the avatar of an earlier call.
  const { mediaUrls } = await phone.call('profile', { avatar: uri });
  return mediaUrls[uri];
}

test('a picture comes back as it was, also in parts, at an address that stays', async () => {
  const { uri } = await upload('0123456789', 'image/jpeg');
  expect(uri).toMatch(/^brenta-file:remote\/[\da-z-]+\.jpg$/);
  const address = await addressOf(uri);
  // The signature is made from the path alone, without a time, so another call gives the very same
  // address.
  expect((await phone.call('bootstrap')).mediaUrls[uri]).toBe(address);

  const whole = await fetch(address);
  expect(whole.headers.get('Content-Type')).toBe('image/jpeg');
  expect(whole.headers.get('Accept-Ranges')).toBe('bytes');
  expect(await whole.text()).toBe('0123456789');
  // Both ends of a range count: bytes 2 to 4 of "0123456789" are the three characters "234".
  const part = await fetch(address, { headers: { Range: 'bytes=2-4' } });
  expect([part.status, part.headers.get('Content-Range'), await part.text()]).toEqual([
    206,
    'bytes 2-4/10',
    '234',
  ]);
});

test('an address cannot be made up', async () => {
  const [mine, other] = [await upload('mine', 'image/png'), await upload('other', 'image/png')];
  const address = await addressOf(mine.uri);
  const pathOf = (uri: string) => uri.replace('brenta-file:remote/', '');
  // The signature in the address stays that of the first file, and it fits no other path. `fetch`
  // resolves `x/../` before it sends the request, whereas `%2f` reaches the server as it is and
  // becomes a slash only there.
  for (const path of [pathOf(other.uri), `x/../${pathOf(other.uri)}`, '..%2f..%2fkey']) {
    expect((await fetch(address.replace(pathOf(mine.uri), path))).status).toBe(404);
  }
});

/**
 * Types that a browser might run as a document, or that aren't known, are served as plain bytes to
 * be saved.
 */
const download = ['application/octet-stream', 'attachment'];
test.each([
  ['audio/webm;codecs=opus', '.webm', 'audio/webm', 'inline'],
  ['image/svg+xml', '.svg', ...download],
  ['text/html', '.html', ...download],
  ['audio/x+xml', '.bin', ...download],
  ['application/vnd.oasis.opendocument.text', '.bin', ...download],
])('%s is kept as %s and served as %s, %s', async (mimeType, ending, served, disposition) => {
  // The content is the same in each row, so the declared type alone decides how a file is named
  // and served.
  const { uri } = await upload('<svg onload="alert(1)"/>', mimeType);
  expect(uri.endsWith(ending)).toBe(true);
  const { headers } = await fetch(await addressOf(uri));
  expect(headers.get('Content-Type')).toBe(served);
  expect(headers.get('Content-Disposition')).toBe(disposition);
  expect(headers.get('Content-Security-Policy')).toContain('sandbox');
});

test('a photo at full weight fits, and what is no file is refused', async () => {
  // As base64 these 15 MB grow by a third, so the request carries 20 MB of text and has to be let
  // through as well.
  const { uri } = await upload('x'.repeat(15 * 1024 * 1024), 'image/jpeg');
  expect((await fetch(await addressOf(uri))).headers.get('Content-Length')).toBe(`${15 * 1024 * 1024}`);
  for (const body of [{}, { base64: 'не то', mimeType: 'image/png' }, { base64: 'AAAA', mimeType: 'a\nb' }]) {
    await expect(phone.call('media', body)).rejects.toThrow('INVALID_MEDIA');
  }
});

test('nobody fills the storage: after very many files a day has to pass', async () => {
  const stranger = await server.newPhone('Ира');
  const usual = uploadLimit.limit;
  try {
    // Both ways of uploading count together: one file sent inside a call and one merely announced
    // reach the limit of 2, and the third request is refused.
    uploadLimit.limit = 2;
    const ask = () => stranger.call('media_upload', { mimeType: 'image/png', size: 4 });
    await stranger.call('media', { base64: 'AAEC', mimeType: 'image/png' });
    await ask();
    await expect(ask()).rejects.toThrow('TOO_MANY_UPLOADS');
  } finally {
    // The limit belongs to a shared object, so it is put back even when an expectation fails.
    uploadLimit.limit = usual;
  }
});

describe('a file that the phone sends by itself', () => {
  // The byte 255 occurs in no UTF-8 text, so the file would come back changed if it were treated
  // as text on the way.
  const content = new Uint8Array([0, 1, 2, 255]);
  const put = (address: string, headers?: Record<string, string>, body = content) =>
    fetch(address, { method: 'PUT', headers, body });

  test('is there once it has arrived whole, and may arrive twice', async () => {
    const { uri, address, headers } = await phone.call('media_upload', { mimeType: 'image/png', size: 4 });
    const shownAt = await addressOf(uri);
    expect((await fetch(shownAt)).status).toBe(404);
    // A phone that has missed the answer sends the file again. The address still accepts it, and
    // the second copy takes the place of the first.
    for (const _ of ['sent', 'sent again']) expect((await put(address, headers)).status).toBe(200);
    const shown = await fetch(shownAt);
    expect(shown.headers.get('Content-Type')).toBe('image/png');
    expect(new Uint8Array(await shown.arrayBuffer())).toEqual(content);
  });

  test('goes nowhere else, and is no larger or other than it may be', async () => {
    const ask = (mimeType: unknown, size: unknown) => phone.call('media_upload', { mimeType, size });
    await expect(ask('image/png', 31 * 1024 * 1024)).rejects.toThrow('TOO_LARGE');
    for (const size of [0, -1, 1.5, '4', undefined]) {
      await expect(ask('image/png', size)).rejects.toThrow('INVALID_MEDIA');
    }
    await expect(ask('png', 4)).rejects.toThrow('INVALID_MEDIA');

    const [mine, other] = [await ask('image/png', 4), await ask('image/png', 4)];
    const nameOf = ({ uri }: { uri: string }) => uri.split('/').at(-1) ?? '';
    // The signature covers the expiry time, the type and the path, and the first three attempts
    // change one of these each. The fourth is signed correctly but grows too large while it is
    // being read.
    const bad = [
      put(mine.address.replace(nameOf(mine), nameOf(other)), mine.headers),
      put(mine.address.replace(/upload\/\d/, 'upload/9'), mine.headers),
      put(mine.address, { 'Content-Type': 'text/html' }),
      put(mine.address, mine.headers, new Uint8Array(31 * 1024 * 1024)),
    ];
    // The status is 400 for each refusal; the more exact code, such as 413, stands in the body.
    expect((await Promise.all(bad)).map(({ status }) => status)).toEqual([400, 400, 400, 400]);
    // What had arrived of the oversized file lay in a separate folder and was never moved to its
    // place.
    expect((await fetch(await addressOf(mine.uri))).status).toBe(404);
  });
});
