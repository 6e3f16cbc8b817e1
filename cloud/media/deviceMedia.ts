import { isRemoteMedia } from '@/domain/base/remoteMedia';
import { fileSharing } from '@/platform/files/fileSharing';
import { fileDisplay, files } from '@/platform/files/files';
import { isOnlyWindow } from '@/platform/storage/openWindows';
import { storage } from '@/platform/storage/storage';
import { createChatFiles } from './chatFiles';
import { createKeptFiles } from './keptFiles';
import { createMediaCache } from './mediaCache';
import { createOfflineCopies } from './offlineCopies';
import { createFileOpener } from './openChatFile';

/** The parts of `cloud/media/`, made once with the files and the storage of this device. */
const copies = createOfflineCopies(files);

export const { clearOfflineAccountMedia } = copies;
const kept = createKeptFiles(files, storage);
export const { clearKeptFiles } = kept;

/** The address of the device's own copy. If there is none yet, it is downloaded from `url`. Null in a browser. */
export async function offlineMedia(userId: string, reference: string, url?: string): Promise<string | null> {
  return files.keepsCopies ? copies.offlineMedia(userId, reference, url) : null;
}

const cache = createMediaCache({ find: copies.findCopy, fetch: offlineMedia });

/** Keeps a copy of a file that was sent from here. A browser keeps no copies, and shows the sent file itself. */
export async function keepSentMedia(userId: string, reference: string, file: string): Promise<void> {
  await copies.keepSentMedia(userId, reference, file);
  cache.showBy(file, userId, reference);
}

/**
 * Removes photos and recordings that nothing stored on this device refers to any more. To be called when the
 * application starts.
 *
 * @param settled ends when the first screen is there, since what it shows must not be removed
 */
export async function clearLeftMedia(settled: Promise<void>): Promise<void> {
  const remove = await kept.findLeftMedia();
  await settled;
  // Another window of the browser may have a recording that isn't sent yet.
  if (await isOnlyWindow()) await remove(cache.isShown);
}

export const { set: setCloudMedia, resolve: resolveCloudMedia, watch: watchCloudMedia } = cache;

/** The address at which a picture or recording can be shown or played right now, or "" while there is none. */
export function cloudMediaUri(address: string): string;
export function cloudMediaUri(address: string | null | undefined): string | null | undefined;
export function cloudMediaUri(address: string | null | undefined) {
  if (!address) return address;
  return fileDisplay.shownAddress(isRemoteMedia(address) ? cache.get(address) : address);
}

export function watchCloudMediaUris(listener: () => void): () => void {
  const stops = [cache.subscribe(listener), fileDisplay.watchShownAddresses(listener)];
  return () => {
    for (const stop of stops) stop();
  };
}

export const { keepChatFile, chatFilePreviewUri } = createChatFiles({
  files,
  display: fileDisplay,
  resolve: resolveCloudMedia,
});

export const { openChatFile, shareChatFile } = createFileOpener({
  files,
  sharing: fileSharing,
  bring: cache.bring,
});
