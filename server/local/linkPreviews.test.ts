/*
 * The preview route is called in this process, while the pages it reads come from a real HTTP
 * server on a free local port. A test sets `answer` to decide what that site replies, and `asked`
 * records each request that reaches it, so a test can also prove that none was made. Both the site
 * and the record are new for each test.
 */
import { once } from 'node:events';
import { createServer, type IncomingMessage, type RequestListener, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { linkPreviews } from './linkPreviews';
import { publicAddress, publicPages } from './publicPages';

let site: Server;
let port: number;
/**
 * Looked up anew at each request, so a test may set it when the site is already listening.
 */
let answer: RequestListener;
let asked: IncomingMessage[];

beforeEach(async () => {
  asked = [];
  site = createServer((request, response) => {
    asked.push(request);
    answer(request, response);
  });
  await once(site.listen(0, '127.0.0.1'), 'listening');
  port = (site.address() as AddressInfo).port;
});
afterEach(() => {
  // An endless page may still be on its way, and `close` alone would wait for its connection.
  site.closeAllConnections();
  site.close();
});

/** Takes "shop.example" for a public host, though it is the test's own server. All other hosts are checked as usual. */
const pages = publicPages(async (host) =>
  host === 'shop.example' ? { address: '127.0.0.1', family: 4 } : publicAddress(host),
);

async function preview(url: string) {
  const response = await linkPreviews(pages).request(`/link-preview?url=${encodeURIComponent(url)}`);
  return { status: response.status, ...(await response.json()) };
}

/**
 * The page never ends, so a preview can only come about if the reader stops by itself once it has
 * enough.
 */
function* endlessPage() {
  yield '<meta property="og:image" content="tea.jpg"><title>';
  yield Buffer.from([0xd7, 0xe0, 0xe9]); // "Чай" as older pages write it
  yield '</title>';
  for (;;) yield '.'.repeat(100_000);
}

test('a page is read where it has moved to, in its own letters', async () => {
  answer = ({ url }, response) => {
    if (url === '/old') return response.writeHead(301, { Location: '/new', 'Set-Cookie': 'a=b' }).end();
    response.writeHead(200, { 'Content-Type': 'text/html; charset=windows-1251' });
    Readable.from(endlessPage()).pipe(response);
  };
  const url = `http://shop.example:${port}/old`;
  expect(await preview(url)).toEqual({
    status: 200,
    url,
    title: 'Чай',
    imageUri: `http://shop.example:${port}/tea.jpg`,
    preview: 'ready',
  });
  // Two entries, for /old and /new: the redirect was followed, and the cookie it set was not sent
  // along.
  expect(asked.map(({ headers }) => headers.cookie)).toEqual([undefined, undefined]);
});

test('nothing behind the walls is ever asked, directly or by way of a redirect', async () => {
  answer = ({ url }, response) =>
    url === '/out'
      ? response.writeHead(302, { Location: `http://127.0.0.1:${port}/secret` }).end()
      : response.writeHead(200, { 'Content-Type': 'text/html' }).end('<title>secret</title>');

  const places = ['127.0.0.1', '2130706433', 'localhost', '[::1]', '[::ffff:127.0.0.1]'];
  for (const url of places.map((host) => `http://${host}:${port}/secret`)) {
    expect(await preview(url)).toMatchObject({ status: 200, preview: 'unavailable' });
  }
  // The result "unavailable" alone would not show this, as a page could be fetched first and then
  // withheld.
  expect(asked).toEqual([]);
  expect(await preview(`http://shop.example:${port}/out`)).toMatchObject({ preview: 'unavailable' });
  expect(asked.map(({ url }) => url)).toEqual(['/out']);
  expect((await preview('file:///etc/passwd')).status).toBe(400);
});

test('a host counts as public when all of its addresses are', async () => {
  // The address in question comes second, after a public one, so a check of the first address
  // alone would let it pass.
  const isOpen = (address: string) => {
    const family = address.includes(':') ? 6 : 4;
    const resolve = async () => [
      { address: '8.8.4.4', family: 4 },
      { address, family },
    ];
    return publicAddress('somewhere.example', resolve).then(
      () => true,
      () => false,
    );
  };
  for (const address of ['8.8.8.8', '172.32.0.1', '2606:4700::1111']) {
    expect([address, await isOpen(address)]).toEqual([address, true]);
  }
  const closed = '10.1.2.3 100.64.0.1 169.254.169.254 172.31.255.255 192.168.1.1 0.0.0.0 255.255.255.255';
  for (const address of `${closed} fe80::1 fd00::1 2002:7f00:1:: 64:ff9b::a00:1`.split(' ')) {
    expect([address, await isOpen(address)]).toEqual([address, false]);
  }
});
