import type { SharedFile } from './filesTypes';

// Few starts of the application need it.
const sharing = () => import('expo-sharing');

/** Hands files to the system, which opens them with another application or passes them on. */
export const fileSharing = {
  isAvailable: async (): Promise<boolean> => (await sharing()).isAvailableAsync(),
  share: async (address: string, { mimeType, uti, title }: SharedFile): Promise<void> =>
    (await sharing()).shareAsync(address, { mimeType, UTI: uti, dialogTitle: title }),
};
