import { isRemoteMedia, remoteMark } from '@/domain/base/remoteMedia';
import type { DeviceFiles } from '@/platform/files/filesTypes';

/** Copies of what the pair has uploaded, so that photos and voices are there without a connection. */
export function createOfflineCopies(files: DeviceFiles) {
  /** The downloads that are running, by the address of the copy. */
  const downloads = new Map<string, Promise<string | null>>();
  const folderOf = (userId: string) => `${copiesFolder(files)}${userId}/`;

  /** Makes a copy, whole or not at all (atomic). Calls for a copy that is already being made share one download. */
  function bring(copy: string, get: (partial: string) => Promise<void>): Promise<string | null> {
    const started = downloads.get(copy) ?? bringAnew(copy, get).finally(() => downloads.delete(copy));
    downloads.set(copy, started);
    return started;
  }

  async function bringAnew(copy: string, get: (partial: string) => Promise<void>): Promise<string | null> {
    const partial = `${copy}.download-${Math.random().toString(36).slice(2)}`;
    try {
      await get(partial);
      await files.move(partial, copy);
      return copy;
    } catch {
      await files.remove(partial).catch(() => {});
      return null;
    }
  }

  function placeOf(userId: string, reference: string): string | undefined {
    const name = copyName(reference);
    return name && folderOf(userId) + name;
  }

  function findCopy(userId: string, reference: string): string | undefined {
    const copy = placeOf(userId, reference);
    return copy && files.isThere(copy) ? copy : undefined;
  }

  return {
    findCopy,

    /** The address of the device's copy of an uploaded file. If there is none yet, it is downloaded from `url`. */
    async offlineMedia(userId: string, reference: string, url?: string): Promise<string | null> {
      const copy = placeOf(userId, reference);
      if (!copy || !url) return findCopy(userId, reference) ?? null;
      return findCopy(userId, reference) ?? bring(copy, (partial) => files.download(url, partial));
    },

    /** Makes the copy from the file that was sent from here, so that it needn't be downloaded. */
    async keepSentMedia(userId: string, reference: string, file: string): Promise<void> {
      const copy = placeOf(userId, reference);
      if (copy && files.keepsCopies) await bring(copy, (partial) => files.copy(file, partial));
    },

    async clearOfflineAccountMedia(userId: string): Promise<void> {
      const folder = folderOf(userId);
      const running = () => [...downloads].filter(([copy]) => copy.startsWith(folder));
      // A download that ends after the removal would leave a copy behind.
      while (running().length) await Promise.all(running().map(([, download]) => download));
      await files.remove(folder);
    },
  };
}

/** The folder of all copies. Each user of the device has a folder of their own in it. */
export const copiesFolder = ({ documents }: Pick<DeviceFiles, 'documents'>) =>
  `${documents}brenta-cloud-media/`;

/** The file name of a copy. All copies of a user lie in one folder, so "_" replaces "/" in the path of the original. */
export function copyName(reference: string): string | undefined {
  if (!isRemoteMedia(reference)) return undefined;
  const segments = reference.slice(remoteMark.length).split('/');
  const name = segments.join('_');
  return segments.every((segment) => /^[\w.-]+$/.test(segment)) && !/^\.+$/.test(name) ? name : undefined;
}
