import { deviceNow, timeSince } from '@/domain/base/clocks';
import { isRemoteMedia } from '@/domain/base/remoteMedia';
import type { DeviceFiles } from '@/platform/files/filesTypes';
import { type DeviceStorage, readable } from '@/platform/storage/storageTypes';
import { copiesFolder, copyName } from './offlineCopies';

const nameOf = (address: string) => address.replace(/\/$/, '').split('/').at(-1) ?? '';

/**
 * Of what was sent, of what was given up, and of the addresses that the server has ever told. Nobody shows or sends a file
 * by these alone.
 */
const isRecord = (key: string) =>
  /^brenta-(?:uploaded:|outbox:.*:cancelled(?::|$)|cloud-cache:.*:mediaUrls$)/.test(key);

const DAY = 86_400_000;

/** What people have picked, recorded and opened on this device. It lies together, whoever was signed in. */
export function createKeptFiles(
  files: Pick<DeviceFiles, 'documents' | 'cache' | 'keepsCopies' | 'list' | 'describe' | 'remove'>,
  storage: Pick<DeviceStorage, 'keys' | 'getItem'>,
) {
  const own = [`${files.documents}brenta-photos/`, `${files.documents}brenta-files/`];

  const listed = async (folders: string[]) => (await Promise.all(folders.map(files.list))).flat();

  /**
   * What the camera and the library have handed over, and was copied: whole, and with the place where it was taken. The next
   * start may still look for a newer one, which was lost.
   */
  async function pickedLongAgo(): Promise<string[]> {
    const picked = await listed([`${files.cache}ImagePicker/`]);
    const described = await Promise.allSettled(picked.map(files.describe));
    const times = described.map((file) => (file.status === 'fulfilled' ? file.value.changedAt : undefined));
    return picked.filter((_, place) => timeSince(times[place] ?? deviceNow()) > DAY);
  }

  /** The names of all files and folders that something stored still speaks of. Fails when not all of it can be read. */
  async function namesInUse(): Promise<Set<string>> {
    const names = new Set<string>();
    const read = new Set<string>();
    // Somebody may send a draft meanwhile, and what it speaks of waits under another key then.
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
    // The system may hold on to something in its cache. Everything else goes.
    await Promise.allSettled(left.map((address) => files.remove(address)));
  }

  return {
    /** Removes what nobody on this device needs. Others who sign in here may still have something to send. */
    clearKeptFiles: async (): Promise<void> => removeUnused(await listed([...own, files.cache])),

    /**
     * At a start nothing is on its way but what is stored. Lists all that lies here, copies of what the pair has uploaded
     * included, and gives the way to remove of it what nothing speaks of.
     */
    async findLeftMedia() {
      const copies = await listed(await files.list(copiesFolder(files)));
      // All else in its cache a phone removes by itself, once it needs the room.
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
