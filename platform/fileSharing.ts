import * as Sharing from 'expo-sharing';
import type { SharedFile } from './filesTypes';

/** Hands files to the system, which opens them with another application or passes them on. */
export const fileSharing = {
  isAvailable: (): Promise<boolean> => Sharing.isAvailableAsync(),
  share: (address: string, { mimeType, uti, title }: SharedFile): Promise<void> =>
    Sharing.shareAsync(address, { mimeType, UTI: uti, dialogTitle: title }),
};
