import { Directory, File, Paths } from 'expo-file-system';
import { deviceTime } from '@/domain/base/clocks';
import type { DeviceFiles, FileDisplay } from './filesTypes';

const UNKNOWN_TYPE = 'application/octet-stream';

const withSlash = (address: string) => `${address.replace(/\/$/, '')}/`;

/** The file at an address. Makes its folder if there is none. */
function fileAt(address: string): File {
  const file = new File(address);
  file.parentDirectory.create({ intermediates: true, idempotent: true });
  return file;
}

export const files: DeviceFiles = {
  documents: withSlash(Paths.document.uri),
  cache: withSlash(Paths.cache.uri),
  keepsCopies: true,
  exists: async (address) => new File(address).exists,
  isThere: (address) => new File(address).exists,
  async list(folder) {
    const directory = new Directory(folder);
    return directory.exists ? directory.list().map(({ uri }) => uri) : [];
  },
  async read(address) {
    const file = new File(address);
    return { base64: await file.base64(), mimeType: file.type || UNKNOWN_TYPE };
  },
  async describe(address) {
    const { size, type, modificationTime } = new File(address);
    return {
      size,
      mimeType: type || UNKNOWN_TYPE,
      changedAt: modificationTime ? deviceTime(modificationTime) : undefined,
    };
  },
  send: (address, to, onProgress, signal) =>
    new File(address).upload(to.address, { httpMethod: 'PUT', headers: to.headers, onProgress, signal }),
  async write(address, content) {
    if ('base64' in content) fileAt(address).write(content.base64, { encoding: 'base64' });
    else fileAt(address).write('text' in content ? content.text : content.bytes);
  },
  copy: async (from, to) => new File(from).copy(fileAt(to)),
  move: async (from, to) => new File(from).move(fileAt(to)),
  async download(url, to) {
    // Without `onProgress`, the library downloads on the one thread that all native modules share, and no request to
    // the server would get through meanwhile.
    await File.downloadFileAsync(url, fileAt(to), { idempotent: true, onProgress: () => {} });
  },
  async remove(address) {
    const { exists, isDirectory } = Paths.info(address);
    if (exists) (isDirectory ? new Directory(address) : new File(address)).delete();
  },
};

export const fileDisplay: FileDisplay = {
  shownAddress: (address) => address,
  findShownAddress: async (address) => address,
  watchShownAddresses: () => () => {},
};
