import type { ChatFile } from '@/domain/records/dialogue';
import type { DeviceFiles } from '@/platform/filesTypes';
import { isRemoteMedia } from './references';

/** The system's way to open a file with another application, or to pass it on. */
export type FileSharing = {
  isAvailable(): Promise<boolean>;
  share(address: string, file: { mimeType?: string; title: string }): Promise<void>;
};

export type FileOpenerServices = {
  files: DeviceFiles;
  sharing: FileSharing;
  /** What a reference is shown by. */
  resolve(reference: string): Promise<string | undefined>;
};

/** Makes the function that hands a file of the dialogue to the system, and fetches it first if need be. */
export function createFileOpener({ files, sharing, resolve }: FileOpenerServices) {
  async function find(uri: string): Promise<string> {
    if (!isRemoteMedia(uri)) {
      if (await sharing.isAvailable()) return uri;
      throw new Error('File opening unavailable');
    }
    const address = await resolve(uri);
    if (!address) throw new Error('File unavailable');
    if (address.startsWith('file:')) return address;
    const copy = files.cache + uri.slice(uri.lastIndexOf('/') + 1);
    await files.download(address, copy);
    return copy;
  }

  return async ({ uri, name: title, mimeType }: ChatFile): Promise<void> =>
    sharing.share(await find(uri), { mimeType, title });
}
