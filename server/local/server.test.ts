/*
 * Starts the whole local server on a free port and talks to it over HTTP and bare sockets, once
 * with built web files and once with a development server behind it. Each test gets a fresh
 * temporary folder with a small built page in `web` and a secret beside it. `start` notes each
 * server and data folder, so that `afterEach` can close the servers first and then remove the
 * folders they use.
 */
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, get, type IncomingMessage } from 'node:http';
import { type AddressInfo, connect, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { brotliCompressSync } from 'node:zlib';
import { newDataFolder } from '@/server/testing/newDataFolder';
import { devServer } from './devServer';
import { type LocalServer, type Pages, startServer } from './server';
import { webFiles } from './webFiles';

/**
 * Sixteen hexadecimal digits twice, so 32 in the name. The first test expects a file named like
 * this to be cached as immutable, while the page itself is "no-cache".
 */
const hashed = `code-${'0123456789abcdef'.repeat(2)}.js`;
let folder: string;
let folders: string[];
let running: LocalServer[];

beforeEach(() => {
  running = [];
  folders = [];
  folder = mkdtempSync(join(tmpdir(), 'brenta-test-'));
  mkdirSync(join(folder, 'web'));
  writeFileSync(join(folder, 'web', 'index.html'), '<p>Page</p>');
  writeFileSync(join(folder, 'web', hashed), 'code()');
  writeFileSync(join(folder, 'secret.txt'), 'secret');
});
afterEach(async () => {
  for (const server of running) await server.close();
  for (const each of [folder, ...folders]) rmSync(each, { recursive: true });
});

async function start(pages: Pages, port = 0): Promise<LocalServer> {
  const dataFolder = await newDataFolder();
  // Noted before the start, so that the folder is removed even when the server fails to start.
  folders.push(dataFolder);
  const server = await startServer({ port, host: '127.0.0.1', dataFolder }, pages);
  running.push(server);
  return server;
}

/** Sends the path as it is; `fetch` would tidy it up first. */
async function request(server: LocalServer, path: string) {
  // Port 0 lets the system choose, so the real port is read from the server's address.
  const [response] = (await once(get({ port: new URL(server.url).port, path }), 'response')) as [
    IncomingMessage,
  ];
  const body = (await response.toArray()).join('');
  return { status: response.statusCode, cache: response.headers['cache-control'], body };
}

test('the web files: their own content, the page for other addresses, and nothing from outside', async () => {
  const server = await start({ app: webFiles(join(folder, 'web')) });
  const page = { status: 200, cache: 'no-cache', body: '<p>Page</p>' };
  expect(await request(server, '/')).toEqual(page);
  expect(await request(server, '/join/ABCDEF?from=link')).toEqual(page);
  expect(await request(server, `/${hashed}`)).toEqual({
    status: 200,
    cache: expect.stringContaining('immutable'),
    body: 'code()',
  });
  // A missing script must not be answered with the page, as `/join/ABCDEF` is: the browser would
  // try to run HTML as code.
  expect((await request(server, '/code-of-yesterday.js')).status).toBe(404);

  // Ways to write "one folder up": plain, with encoded dots (%2e), by way of a folder `x`, with
  // backslashes, and with an encoded slash (%2f) or backslash (%5c). Only the body is checked, so
  // the server is free to answer with the page or an error.
  for (const up of ['..', '%2e%2e', '.%2e', 'x/../..', 'x\\..\\..', '..%2f..', '..%5c']) {
    expect((await request(server, `/${up}/secret.txt`)).body).not.toContain('secret');
  }
  expect((await request(server, `/${join(folder, 'secret.txt')}`)).body).not.toContain('secret');
});

test('a taken port is one clear sentence, and the data folder is free again', async () => {
  const pages = { app: webFiles(join(folder, 'web')) };
  const first = await start(pages);
  const port = Number(new URL(first.url).port);
  await expect(start(pages, port)).rejects.toThrow(`Port ${port} is taken`);
  await start(pages);
});

test('a page that is opened during the first build comes by itself', async () => {
  const web = join(folder, 'unbuilt');
  const server = await start({ app: webFiles(web) });
  const waiting = await fetch(server.url);
  expect([waiting.status, waiting.headers.get('Refresh')]).toEqual([503, '2']);
  expect(await waiting.text()).toContain('Страница откроется сама');
  // Nothing in this test makes the folder `unbuilt`, so it has to exist once the server has
  // started, or this write fails. The server must also look for the page anew, since it was absent
  // at the first request.
  writeFileSync(join(web, 'index.html'), '<p>Page</p>');
  expect(await request(server, '/')).toMatchObject({ status: 200, body: '<p>Page</p>' });
});

test('a script that the build has packed goes out so, to whoever can unpack it', async () => {
  const web = join(folder, 'packed');
  const server = await start({ app: webFiles(web) });
  writeFileSync(join(web, 'index.html'), '<p>Page</p>');
  writeFileSync(join(web, 'a.js'), 'go()');
  // The packed text differs from the plain one on purpose: `fetch` unpacks it unasked, so only the
  // words show which file was sent.
  writeFileSync(join(web, 'a.js.br'), brotliCompressSync('packed()'));
  const read = async (encoding: string) =>
    (await fetch(`${server.url}/a.js`, { headers: { 'Accept-Encoding': encoding } })).text();
  expect([await read('gzip, br'), await read('identity')]).toEqual(['packed()', 'go()']);
});

test('in development the rest comes from the development server, web sockets too', async () => {
  const development = createServer((incoming, outgoing) => outgoing.end(`built ${incoming.url}`));
  development.on('upgrade', (_, socket: Socket) => {
    // A bare handshake is enough, since the other end is a plain socket too. From then on `pipe`
    // sends back whatever comes.
    socket.write('HTTP/1.1 101 Switching Protocols\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n');
    socket.pipe(socket);
  });
  await once(development.listen(0), 'listening');
  const server = await start(devServer((development.address() as AddressInfo).port));

  expect((await request(server, '/__brenta/health')).body).toBe('{"status":"ok"}');
  expect((await request(server, '/index.bundle?platform=web')).body).toBe('built /index.bundle?platform=web');

  const socket = connect(Number(new URL(server.url).port), '127.0.0.1');
  // `/hot` lies outside `/realtime/v1/`, so the server hands this connection to `pages.upgrade`
  // and not to the back end.
  socket.write('GET /hot HTTP/1.1\r\nHost: localhost\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n');
  expect(String(await once(socket, 'data'))).toContain('101 Switching');
  socket.write('refresh');
  expect(String(await once(socket, 'data'))).toBe('refresh');

  // An open web socket must not keep the server from ending.
  const cut = once(socket, 'close');
  // `pop` takes the server off the list, so `afterEach` doesn't close it a second time. `cut` was
  // set up before, because a "close" that came earlier would go unheard.
  await running.pop()?.close();
  await cut;
  development.close();
});
