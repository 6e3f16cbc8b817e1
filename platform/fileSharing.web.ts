import { fileDisplay } from './files.web';

/** A browser has no applications to choose from: it keeps the file among its downloads. */
export const fileSharing = {
  isAvailable: async () => true,
  async share(address: string, { title }: { mimeType?: string; title: string }): Promise<void> {
    const link = document.createElement('a');
    link.href = await fileDisplay.findShownAddress(address);
    link.download = title;
    link.click();
  },
};
