import { File } from 'expo-file-system';
import { files } from './files';
import type { SharedFile } from './filesTypes';

// Few starts of the application need them.
const sharing = (): typeof import('expo-sharing') => require('expo-sharing');
const launcher = (): typeof import('expo-intent-launcher') => require('expo-intent-launcher');

/** What the other application may do with the file, and nothing else. */
const FLAG_GRANT_READ_URI_PERMISSION = 1;

const handedOver = `${files.cache}handed-over/`;
const LONGEST_NAME = 60;

/** No folders and nothing hidden: the name may come from another phone. */
function plainName(name: string): string {
  const plain = name.replace(/[\\/:*?"<>|\p{Cc}\p{Cs}]/gu, '_').replace(/^\.+/, '_');
  return [...plain].slice(-LONGEST_NAME).join('') || 'file';
}

/** The application keeps its files under names of its own, which say nothing to a person. */
async function underItsName(address: string, name = ''): Promise<string> {
  if (!name) return address;
  const copy = handedOver + encodeURIComponent(plainName(name));
  // Whoever was given the last one has read it by now.
  await files.remove(handedOver);
  // A full phone has no room for it.
  return files.copy(address, copy).then(
    () => copy,
    () => address,
  );
}

async function share(address: string, { mimeType, uti, title, name }: SharedFile): Promise<void> {
  const file = await underItsName(address, name);
  await sharing().shareAsync(file, { mimeType, UTI: uti, dialogTitle: title });
}

/** Hands files to other applications. */
export const fileSharing = {
  isAvailable: (): Promise<boolean> => sharing().isAvailableAsync(),
  /** Passes it on. */
  share,

  /** Shows it in an application for its kind. Where there is none, it can still be passed on. */
  async open(address: string, file: SharedFile): Promise<void> {
    const { contentUri } = new File(await underItsName(address, file.name));
    try {
      await launcher().startActivityAsync('android.intent.action.VIEW', {
        data: contentUri,
        type: file.mimeType,
        flags: FLAG_GRANT_READ_URI_PERMISSION,
      });
    } catch (failure) {
      if (!/No Activity found/i.test(`${failure}`)) throw failure;
      await share(address, file);
    }
  },
};
