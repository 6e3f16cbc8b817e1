import { fileDisplay } from './files.web';
import type { SharedFile } from './filesTypes';

async function download(address: string, { name, title }: SharedFile): Promise<void> {
  const file = await fileDisplay.findShownAddress(address);
  // Only the application's own files have a "blob:" address. A click on a link with any other address could run a
  // script or leave the page.
  if (!file.startsWith('blob:')) throw new Error('There is no such file');
  const link = document.createElement('a');
  link.href = file;
  link.download = name ?? title;
  link.click();
}

/** A browser has no applications to choose from: it keeps the file among its downloads. */
export const fileSharing = { isAvailable: async () => true, share: download, open: download };
