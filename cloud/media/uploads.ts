import type { DeviceFiles } from '@/platform/files/filesTypes';
import type { KeyValueStore } from '@/platform/storage/storageTypes';
import type { StoreAction } from '@/store/actions';
import type { CloudCall } from '@/store/functionContract';
import { localMediaIn, replaceLocalMedia } from './localAddresses';
import { isLocalMedia, nativeMediaFile, readLocalMedia } from './localMedia';
import { sendFile, type UploadPlace } from './sendFile';

export type UploadServices = {
  call: CloudCall;
  files: DeviceFiles;
  storage: Pick<KeyValueStore, 'getItem' | 'setItem'>;
  /** Called when a file has arrived on the server, with the reference that it has there. */
  sent?(userId: string, reference: string, file: string): Promise<void>;
  /** Turns an address of the hosted project into one of our own back end, if the application uses that instead. */
  serverAddress?(address: string): string;
};

/** Characters of an address. Uploads of longer ones aren't recorded, since those contain the picture itself. */
const LONGEST_RECORDED = 1500;
/** How many files are sent at once. Forty photos that share a slow connection would all arrive only at the very end. */
const AT_ONCE = 4;

export const uploadKey = (userId: string, address: string) => `brenta-uploaded:${userId}:${address}`;

export function createUploads({
  call,
  files,
  storage,
  sent = async () => {},
  serverAddress = (url) => url,
}: UploadServices) {
  /**
   * By `uploadKey`, the place that the server gave for a file that hasn't arrived yet. The next attempt uses it again.
   */
  const places = new Map<string, UploadPlace>();

  async function upload(address: string, userId: string): Promise<string> {
    const recordKey = address.length < LONGEST_RECORDED ? uploadKey(userId, address) : undefined;
    const recorded = recordKey && (await storage.getItem(recordKey));
    if (recorded) return recorded;
    const uri =
      recordKey && !address.startsWith('data:')
        ? await uploadFile(address, userId, recordKey)
        : await uploadContent(address, userId);
    if (recordKey) await storage.setItem(recordKey, uri);
    return uri;
  }

  /**
   * Sends the content within a call of "media". That is for "data:" addresses, which have no file, and for servers that
   * don't know "media_upload" yet.
   */
  async function uploadContent(address: string, userId: string): Promise<string> {
    return (await call('media', await readLocalMedia(files, address), userId)).uri;
  }

  async function uploadFile(address: string, userId: string, key: string): Promise<string> {
    const file = await nativeMediaFile(files, address);
    const known = places.get(key);
    try {
      const place = known ?? (await call('media_upload', await files.describe(file), userId));
      places.set(key, place);
      await sendFile(files, file, { ...place, address: serverAddress(place.address) });
      places.delete(key);
      // `sent` keeps a copy of the file on this device. If that fails, the file is downloaded when it is needed.
      await sent(userId, place.uri, file).catch(() => {});
      return place.uri;
    } catch (error) {
      const code = error instanceof Error ? error.message : '';
      if (code === 'INVALID_OPERATION') return uploadContent(address, userId);
      if (code === 'NETWORK_UNAVAILABLE') throw error;
      places.delete(key);
      // The place was given out a while ago and may have expired: this asks for a new one.
      if (known) return uploadFile(address, userId, key);
      throw error;
    }
  }

  return {
    /** Uploads a picture from this device and answers its reference. Any other address comes back as it is. */
    uploadProfilePhoto: async (address: string, userId: string): Promise<string> =>
      isLocalMedia(address) ? upload(address, userId) : address,

    /**
     * Uploads all files that the action names, and answers the action with their references. An action without files
     * comes back as it is.
     */
    async uploadActionMedia(action: StoreAction, userId: string): Promise<StoreAction> {
      const references = new Map<string, string>();
      const left = [...localMediaIn(action)];
      if (!left.length) return action;

      const uploadNext = async () => {
        for (let address = left.shift(); address !== undefined; address = left.shift()) {
          references.set(address, await upload(address, userId));
        }
      };
      try {
        await Promise.all(Array.from({ length: AT_ONCE }, uploadNext));
      } finally {
        // After a failure the action is not sent, and the rest can wait for the next attempt.
        left.length = 0;
      }
      return replaceLocalMedia(action, (address) => references.get(address) ?? address);
    },
  };
}
