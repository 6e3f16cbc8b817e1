import { del, get, keys, set } from 'idb-keyval';
import { browserDatabase } from '@/platform/storage/browserDatabase';
import { createLastingWrites, readPatiently } from '@/platform/storage/lastingStorage';
import { readable } from '@/platform/storage/storageTypes';
import type { DeviceFiles, FileContent, FileDisplay } from './filesTypes';

/** The contents of the files, by address. The blobs know their media types. */
const shelf = browserDatabase('brenta-files', 'files');

const UNKNOWN_TYPE = 'application/octet-stream';

const documents = 'file:///web/';
const cache = 'file:///web-cache/';

/** What the browser has no room for stays in memory, so that a photo can be sent all the same. */
const { write, unwritten } = createLastingWrites<Blob>((address, content) =>
  content ? set(address, content, shelf) : del(address, shelf),
);

async function onShelf(address: string): Promise<Blob | undefined> {
  const newer = unwritten.get(address);
  if (newer !== undefined) return newer ?? undefined;
  return readable(await readPatiently(() => get<Blob>(address, shelf), undefined));
}

async function namesOnShelf(): Promise<string[]> {
  const stored = readable(await readPatiently(() => keys<string>(shelf), []));
  return [...new Set([...stored, ...unwritten.keys()])].filter((name) => unwritten.get(name) !== null);
}

const isOnShelf = (address: string) => address.startsWith(documents) || address.startsWith(cache);

async function contentOf(address: string): Promise<Blob> {
  const content = isOnShelf(address) ? await onShelf(address) : await load(address);
  if (!content) throw new Error(`There is no file ${address}`);
  return content;
}

async function load(address: string): Promise<Blob> {
  const reply = await fetch(address);
  if (!reply.ok) throw new Error(`The server answers ${reply.status}`);
  return reply.blob();
}

async function toBase64(content: Blob): Promise<string> {
  const bytes = new Uint8Array(await content.arrayBuffer());
  const pieces: string[] = [];
  // In pieces, since a function takes only so many arguments.
  for (let at = 0; at < bytes.length; at += 0x8000) {
    pieces.push(String.fromCharCode(...bytes.subarray(at, at + 0x8000)));
  }
  return btoa(pieces.join(''));
}

/** Uploads by `XMLHttpRequest`, since `fetch` doesn't report any progress. */
function put(
  content: Blob,
  { address, headers }: { address: string; headers: Record<string, string> },
  progressed: () => void,
  signal: AbortSignal,
): Promise<{ status: number; body: string }> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    request.open('PUT', address);
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    request.upload.onprogress = progressed;
    request.onload = () => resolve({ status: request.status, body: request.responseText });
    request.onerror = request.onabort = () => reject(new Error('The connection broke off'));
    signal.addEventListener('abort', () => request.abort());
    request.send(content);
  });
}

function partOf(content: FileContent): BlobPart {
  if ('base64' in content) return Uint8Array.from(atob(content.base64), (letter) => letter.charCodeAt(0));
  return 'text' in content ? content.text : content.bytes;
}

async function keep(address: string, content: Blob) {
  await write(address, content);
  forget(address);
}

async function remove(address: string) {
  const folder = `${address.replace(/\/$/, '')}/`;
  const inside = (await namesOnShelf()).filter((name) => name === address || name.startsWith(folder));
  await Promise.all(inside.map((name) => write(name, null)));
  inside.forEach(forget);
}

export const files: DeviceFiles = {
  documents,
  cache,
  keepsCopies: false,
  exists: async (address) => (await onShelf(address)) !== undefined,
  isThere: () => false,
  async list(folder) {
    const inside = (await namesOnShelf()).filter((name) => name.startsWith(folder));
    return [...new Set(inside.map((key) => key.slice(0, key.indexOf('/', folder.length) + 1) || key))];
  },
  async read(address) {
    const content = await contentOf(address);
    return { base64: await toBase64(content), mimeType: content.type || UNKNOWN_TYPE };
  },
  async describe(address) {
    const { size, type } = await contentOf(address);
    return { size, mimeType: type || UNKNOWN_TYPE };
  },
  send: async (address, to, progressed, signal) => put(await contentOf(address), to, progressed, signal),
  write: (address, content) => keep(address, new Blob([partOf(content)], { type: content.mimeType })),
  copy: async (from, to) => keep(to, await contentOf(from)),
  async move(from, to) {
    await keep(to, await contentOf(from));
    await remove(from).catch(() => {});
  },
  download: async (url, to) => keep(to, await load(url)),
  remove,
};

const AGAIN = 5000;

/** By the file's name, the "blob:" address at which this page can show it. "" when there is no such file. */
const shown = new Map<string, Promise<string> | string>();
const listeners = new Set<() => void>();

function forget(name: string) {
  const address = shown.get(name);
  if (address === undefined) return;
  shown.delete(name);
  if (typeof address === 'string') URL.revokeObjectURL(address);
  tellListeners();
}

function tellListeners() {
  for (const listener of [...listeners]) listener();
}

async function makeAddress(name: string): Promise<string> {
  const address = await contentOf(name).then(
    (content) => URL.createObjectURL(content),
    (failure: Error) => {
      // The file may be stored although the browser can't read it just now. So the "" is forgotten after `AGAIN`
      // milliseconds, and the file is looked up again if it is still shown.
      if (failure.message === 'STORAGE_UNREADABLE') setTimeout(forget, AGAIN, name);
      return '';
    },
  );
  shown.set(name, address);
  tellListeners();
  return address;
}

function lookUp(address: string): Promise<string> | string {
  if (!isOnShelf(address)) return address;
  const known = shown.get(address) ?? makeAddress(address);
  shown.set(address, known);
  return known;
}

export const fileDisplay: FileDisplay = {
  shownAddress(address) {
    const found = lookUp(address);
    return typeof found === 'string' ? found : '';
  },
  findShownAddress: async (address) => lookUp(address),
  watchShownAddresses(listener) {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};
