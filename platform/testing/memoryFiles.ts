import { posix } from 'node:path';
import type { DeviceFiles } from '@/platform/files/filesTypes';

type Content = { base64: string; mimeType: string };

/** On a real disk, `..` and escaped characters in an address lead to another file, so they do here. */
const resolved = (address: string) =>
  address.startsWith('file://') ? `file://${posix.normalize(decodeURIComponent(address.slice(7)))}` : address;

/** A device's files for tests. `downloads` says what each web address holds; the others fail. */
export function memoryFiles(stored: Record<string, Content> = {}, downloads: Record<string, Content> = {}) {
  const contents = new Map(Object.entries(stored));
  const contentAt = (address: string) => {
    const content = contents.get(resolved(address));
    if (!content) throw new Error(`There is no file ${address}`);
    return content;
  };
  const files: DeviceFiles = {
    documents: 'file:///app/documents/',
    cache: 'file:///app/cache/',
    keepsCopies: true,
    exists: async (address) => contents.has(resolved(address)),
    isThere: (address) => contents.has(resolved(address)),
    list: async (folder) => [...contents.keys()].filter((key) => key.startsWith(folder)),
    read: async (address) => contentAt(address),
    describe: async (address) => {
      const { base64, mimeType } = contentAt(address);
      return { size: Buffer.from(base64, 'base64').length, mimeType };
    },
    send: async (address, to, _progressed, signal) => {
      const body = Buffer.from(contentAt(address).base64, 'base64');
      const reply = await fetch(to.address, { method: 'PUT', headers: to.headers, body, signal });
      return { status: reply.status, body: await reply.text() };
    },
    write: async (address, content) => {
      const base64 =
        'base64' in content
          ? content.base64
          : ('text' in content ? Buffer.from(content.text) : Buffer.from(content.bytes)).toString('base64');
      contents.set(address, { base64, mimeType: content.mimeType });
    },
    copy: async (from, to) => void contents.set(to, contentAt(from)),
    move: async (from, to) => {
      contents.set(to, contentAt(from));
      contents.delete(from);
    },
    download: async (url, to) => {
      const content = downloads[url];
      contents.set(to, content ?? { base64: 'half', mimeType: '' });
      if (!content) throw new Error('broken off');
    },
    remove: async (address) => {
      for (const key of contents.keys()) if (key.startsWith(address)) contents.delete(key);
    },
  };
  return { ...files, addresses: () => [...contents.keys()] };
}
