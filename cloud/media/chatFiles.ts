import type { ChatFile } from '../../domain/records/dialogue';
import type { DeviceFiles, FileDisplay } from '../../platform/filesTypes';
import { nativeMediaFile } from './localMedia';
import { isRemoteMedia } from './references';

/** The system's way to open a file with another application or to pass it on. */
export type FileSharing = {
  isAvailable(): Promise<boolean>;
  share(address: string, file: { mimeType?: string; title: string }): Promise<void>;
};

export type ChatFileServices = {
  files: DeviceFiles;
  display: Pick<FileDisplay, 'findShownAddress'>;
  sharing: FileSharing;
  /** What a reference is shown by. */
  resolve(reference: string): Promise<string | undefined>;
};

/** The files that partners send each other, on this device. */
export function createChatFiles({ files, display, sharing, resolve }: ChatFileServices) {
  async function find(reference: string): Promise<string> {
    const address = await resolve(reference);
    if (!address) throw new Error('File unavailable');
    return address;
  }

  return {
    /** Copies a picked file or a recording to where it stays. */
    async keepChatFile(file: ChatFile): Promise<ChatFile> {
      const { uri, name, size, mimeType } = file;
      // What a browser has just picked has no other address, and nobody else can name it.
      const source = uri.startsWith('blob:') ? uri : await nativeMediaFile(files, uri);
      const copy = `${files.documents}brenta-files/${newName()}${extensionOf(name)}`;
      await files.copy(source, copy);
      return { uri: copy, name, size, mimeType };
    },

    /** An address that can be shown or played. */
    async chatFilePreviewUri(address: string): Promise<string> {
      return display.findShownAddress(isRemoteMedia(address) ? await find(address) : address);
    },

    async openChatFile({ uri, name: title, mimeType }: ChatFile): Promise<void> {
      if (!isRemoteMedia(uri)) {
        if (!(await sharing.isAvailable())) throw new Error('File opening unavailable');
        return sharing.share(uri, { mimeType, title });
      }
      const address = await find(uri);
      if (address.startsWith('file:')) return sharing.share(address, { mimeType, title });
      const copy = files.cache + uri.slice(uri.lastIndexOf('/') + 1);
      await files.download(address, copy);
      return sharing.share(copy, { mimeType, title });
    },
  };
}

const newName = () => `${Date.now()}-${Math.random().toString(36).slice(2)}`;

function extensionOf(name: string): string {
  return /\.[a-z\d]{1,12}$/i.exec(name)?.[0] ?? '';
}
