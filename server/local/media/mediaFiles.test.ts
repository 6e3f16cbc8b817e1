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
  const { mediaUrls } = await phone.call('profile', { avatar: uri });
  return mediaUrls[uri];
}

test('a picture comes back as it was, also in parts, at an address that stays', async () => {
  const { uri } = await upload('0123456789', 'image/jpeg');
  expect(uri).toMatch(/^brenta-file:remote\/[\da-z-]+\.jpg$/);
  const address = await addressOf(uri);
  expect((await phone.call('bootstrap')).mediaUrls[uri]).toBe(address);

  const whole = await fetch(address);
  expect(whole.headers.get('Content-Type')).toBe('image/jpeg');
  expect(whole.headers.get('Accept-Ranges')).toBe('bytes');
  expect(await whole.text()).toBe('0123456789');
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
  for (const path of [pathOf(other.uri), `x/../${pathOf(other.uri)}`, '..%2f..%2fkey']) {
    expect((await fetch(address.replace(pathOf(mine.uri), path))).status).toBe(404);
  }
});

test.each([
  ['audio/webm;codecs=opus', '.webm', 'audio/webm', 'inline'],
  ['image/svg+xml', '.svg', 'image/svg+xml', 'inline'],
  ['text/html', '.html', 'text/html', 'attachment'],
  [
    'application/vnd.oasis.opendocument.text',
    '.bin',
    'application/vnd.oasis.opendocument.text',
    'attachment',
  ],
])('%s is kept as %s and served as %s, %s', async (mimeType, ending, served, disposition) => {
  const { uri } = await upload('<svg onload="alert(1)"/>', mimeType);
  expect(uri.endsWith(ending)).toBe(true);
  const { headers } = await fetch(await addressOf(uri));
  expect(headers.get('Content-Type')).toBe(served);
  expect(headers.get('Content-Disposition')).toBe(disposition);
  expect(headers.get('Content-Security-Policy')).toContain('sandbox');
});

test('a photo at full weight fits, and what is no file is refused', async () => {
  const { uri } = await upload('x'.repeat(15 * 1024 * 1024), 'image/jpeg');
  expect((await fetch(await addressOf(uri))).headers.get('Content-Length')).toBe(`${15 * 1024 * 1024}`);
  for (const body of [{}, { base64: 'не то', mimeType: 'image/png' }, { base64: 'AAAA', mimeType: 'a\nb' }]) {
    await expect(phone.call('media', body)).rejects.toThrow('INVALID_MEDIA');
  }
});
