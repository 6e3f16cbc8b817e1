import { fileDisplay } from './files.web';
import type { SharedFile } from './filesTypes';

/** A browser has no applications to choose from: it keeps the file among its downloads. */
export const fileSharing = {
  isAvailable: async () => true,
  async share(address: string, { title }: SharedFile): Promise<void> {
    const link = document.createElement('a');
    link.href = await fileDisplay.findShownAddress(address);
    link.download = title;
    link.click();
  },
};
