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

/** The media of whoever is signed in, as this device has them. */
const copies = createOfflineCopies(files);

export const { clearOfflineAccountMedia } = copies;
const kept = createKeptFiles(files, storage);
export const { clearKeptFiles } = kept;

/** The address of the device's own copy, fetched when there is a `url`. */
export async function offlineMedia(userId: string, reference: string, url?: string): Promise<string | null> {
  return files.keepsCopies ? copies.offlineMedia(userId, reference, url) : null;
}

const cache = createMediaCache({ find: copies.findCopy, fetch: offlineMedia });

/** What was sent from here goes on being shown while the server hasn't said yet where it lies. */
export async function keepSentMedia(userId: string, reference: string, file: string): Promise<void> {
  await copies.keepSentMedia(userId, reference, file);
  cache.showBy(file, userId, reference);
}

/**
 * Removes what nothing on this device speaks of any more, or photos and voices would only ever grow. To be called at the
 * start.
 *
 * @param settled the first screen stands, and what it shows is known
 */
export async function clearLeftMedia(settled: Promise<void>): Promise<void> {
  const remove = await kept.findLeftMedia();
  await settled;
  // Another one may have a recording that is not sent yet.
  if (await isOnlyWindow()) await remove(cache.isShown);
}

export const { set: setCloudMedia, resolve: resolveCloudMedia, watch: watchCloudMedia } = cache;

/** What a picture or recording is shown by right now; "" while there is nothing. */
export function cloudMediaUri(address: string): string;
export function cloudMediaUri(address: string | null | undefined): string | null | undefined;
export function cloudMediaUri(address: string | null | undefined) {
  if (!address) return address;
  return fileDisplay.shownAddress(isRemoteMedia(address) ? cache.get(address) : address);
}

/** Calls the listener whenever `cloudMediaUri` may give something else. Returns how to stop that. */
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
