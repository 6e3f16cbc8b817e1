import * as Sharing from 'expo-sharing';

/** Hands files to the system, which opens them with another application or passes them on. */
export const fileSharing = {
  isAvailable: (): Promise<boolean> => Sharing.isAvailableAsync(),
  share: (address: string, { mimeType, title }: { mimeType?: string; title: string }): Promise<void> =>
    Sharing.shareAsync(address, { mimeType, dialogTitle: title }),
};
