import { isRemoteMedia } from '@/domain/base/remoteMedia';
import type { ChatFile } from '@/domain/records/dialogue';
import type { DeviceFiles } from '@/platform/files/filesTypes';
import { nativeMediaFile } from './localMedia';

type HandedFile = { mimeType?: string; title: string; name: string };

export type FileSharing = {
  isAvailable(): Promise<boolean>;
  open(address: string, file: HandedFile): Promise<void>;
  share(address: string, file: HandedFile): Promise<void>;
};

export type FileOpenerServices = {
  files: DeviceFiles;
  sharing: FileSharing;
  /** The address of the device's own copy of an uploaded file, which is downloaded if there is none yet. */
  bring(reference: string): Promise<string | undefined>;
};

/** Opens a file of the dialogue in another application, or shares it. An uploaded file is downloaded first. */
export function createFileOpener({ files, sharing, bring }: FileOpenerServices) {
  async function find(uri: string): Promise<string> {
    if (!isRemoteMedia(uri)) {
      if (await sharing.isAvailable()) return nativeMediaFile(files, uri);
      throw new Error('File opening unavailable');
    }
    const address = await bring(uri);
    if (!address) throw new Error('File unavailable');
    if (address.startsWith('file:')) return address;
    const copy = files.cache + uri.slice(uri.lastIndexOf('/') + 1);
    await files.download(address, copy);
    return copy;
  }

  const hand =
    (way: 'open' | 'share') =>
    async ({ uri, name, mimeType }: ChatFile): Promise<void> =>
      sharing[way](await find(uri), { mimeType, name, title: name });
  return { openChatFile: hand('open'), shareChatFile: hand('share') };
}
