import { deviceNow, timeSince } from '@/domain/base/clocks';
import { isRemoteMedia } from '@/domain/base/remoteMedia';
import type { DeviceFiles } from '@/platform/files/filesTypes';
import { type DeviceStorage, readable } from '@/platform/storage/storageTypes';
import { copiesFolder, copyName } from './offlineCopies';

const nameOf = (address: string) => address.replace(/\/$/, '').split('/').at(-1) ?? '';

/**
 * Whether a storage key only holds records of the past: which files were uploaded, which actions were cancelled, and
 * from where media can be downloaded. A file that is mentioned only there is no longer needed.
 */
const isRecord = (key: string) =>
  /^brenta-(?:uploaded:|outbox:.*:cancelled(?::|$)|cloud-cache:.*:mediaUrls$)/.test(key);

const DAY = 86_400_000;

/**
 * The files that people have picked, recorded and opened on this device. Those of all its users lie in the same
 * folders.
 */
export function createKeptFiles(
  files: Pick<DeviceFiles, 'documents' | 'cache' | 'keepsCopies' | 'list' | 'describe' | 'remove'>,
  storage: Pick<DeviceStorage, 'keys' | 'getItem'>,
) {
  const own = [`${files.documents}brenta-photos/`, `${files.documents}brenta-files/`];

  const listed = async (folders: string[]) => (await Promise.all(folders.map(files.list))).flat();

  /**
   * Photos that the camera and the photo library put into the cache more than a day ago. The application uses copies of
   * its own. Newer files stay: when Android has ended the application while the camera was open, the next start still
   * looks for the photo in the cache.
   */
  async function pickedLongAgo(): Promise<string[]> {
    const picked = await listed([`${files.cache}ImagePicker/`]);
    const described = await Promise.allSettled(picked.map(files.describe));
    const times = described.map((file) => (file.status === 'fulfilled' ? file.value.changedAt : undefined));
    return picked.filter((_, place) => timeSince(times[place] ?? deviceNow()) > DAY);
  }

  /** The names of all files and folders that are mentioned in the storage. Fails when not all of that can be read. */
  async function namesInUse(): Promise<Set<string>> {
    const names = new Set<string>();
    const read = new Set<string>();
    // Somebody may send a draft meanwhile. Its files are then mentioned under a new key, so the keys are listed again.
    const unread = async () =>
      readable(await storage.keys()).filter((key) => !isRecord(key) && !read.has(key));
    for (let keys = await unread(); keys.length > 0; keys = await unread()) {
      for (const key of keys) {
        const text = readable(await storage.getItem(key)) ?? '';
        read.add(key);
        for (const [address] of text.matchAll(/(?:brenta-)?file:[^"\\\s]+/g)) {
          const copy = isRemoteMedia(address) && copyName(address);
          if (copy) names.add(copy);
          else for (const name of address.split('/')) names.add(name);
        }
      }
    }
    return names;
  }

  async function removeUnused(kept: string[], isNeeded = (_: string) => false): Promise<void> {
    const inUse = await namesInUse();
    const left = kept.filter((address) => !inUse.has(nameOf(address)) && !isNeeded(address));
    // The system may refuse to remove a file from its cache. The others are removed all the same.
    await Promise.allSettled(left.map((address) => files.remove(address)));
  }

  return {
    /** Removes the files that the device's storage no longer mentions, such as those of a deleted account. */
    clearKeptFiles: async (): Promise<void> => removeUnused(await listed([...own, files.cache])),

    /**
     * Lists all media on this device, with the copies of what the pair has uploaded. Answers the function that removes
     * those of them that are neither shown nor mentioned in the storage. To be called when the application starts:
     * later there may be new files that nothing stored mentions yet.
     */
    async findLeftMedia() {
      const copies = await listed(await files.list(copiesFolder(files)));
      // A phone empties its cache by itself when it needs the room, so only old picked photos are removed from there. A
      // browser never does, so all media in its cache are listed.
      const cached = files.keepsCopies
        ? await pickedLongAgo()
        : await listed(['', 'pictures/', 'recordings/'].map((folder) => files.cache + folder));
      const found = [
        ...(await listed(own)),
        ...copies,
        ...cached.filter((address) => !address.endsWith('/')),
      ];
      return (isShown: (address: string) => boolean) => removeUnused(found, isShown);
    },
  };
}
