import { isRemoteMedia } from '@/domain/base/remoteMedia';
import type { ChatFile } from '@/domain/records/dialogue';
import type { DeviceFiles, FileDisplay } from '@/platform/files/filesTypes';
import { uid } from '@/store/newIds';
import { nativeMediaFile } from './localMedia';

export type ChatFileServices = {
  files: DeviceFiles;
  display: Pick<FileDisplay, 'findShownAddress'>;
  /** The address at which an uploaded file can be shown now. */
  resolve(reference: string): Promise<string | undefined>;
};

export function createChatFiles({ files, display, resolve }: ChatFileServices) {
  return {
    /**
     * Stores a picked file or a recording for good. A file from our own cache is moved and not copied, to save room.
     */
    async keepChatFile(file: ChatFile): Promise<ChatFile> {
      const { uri, name, size, mimeType } = file;
      // The person has just picked or recorded what has a "blob:" or "content:" address. Any other address has to be
      // that of one of the application's own files.
      const source = /^(?:blob|content):/.test(uri) ? uri : await nativeMediaFile(files, uri);
      const copy = `${files.documents}brenta-files/${uid()}${extensionOf(name)}`;
      await (source.startsWith(files.cache) ? files.move : files.copy)(source, copy);
      return { uri: copy, name, size, mimeType };
    },

    /** The address at which a file can be shown or played now. Fails if an uploaded file has none. */
    async chatFilePreviewUri(address: string): Promise<string> {
      const found = isRemoteMedia(address) ? await resolve(address) : address;
      if (!found) throw new Error('File unavailable');
      return display.findShownAddress(found);
    },
  };
}

function extensionOf(name: string): string {
  return /\.[a-z\d]{1,12}$/i.exec(name)?.[0] ?? '';
}
