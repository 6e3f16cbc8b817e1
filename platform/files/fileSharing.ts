import { File } from 'expo-file-system';
import { files } from './files';
import type { SharedFile } from './filesTypes';

// Loaded only when a file is shared: most starts of the application need neither.
const sharing = (): typeof import('expo-sharing') => require('expo-sharing');
const launcher = (): typeof import('expo-intent-launcher') => require('expo-intent-launcher');

const FLAG_GRANT_READ_URI_PERMISSION = 1;

const handedOver = `${files.cache}handed-over/`;
const LONGEST_NAME = 60;

/** The name may come from the partner's phone, so it must not lead into another folder or make a hidden file. */
function plainName(name: string): string {
  const plain = name.replace(/[\\/:*?"<>|\p{Cc}\p{Cs}]/gu, '_').replace(/^\.+/, '_');
  return [...plain].slice(-LONGEST_NAME).join('') || 'file';
}

/**
 * The application stores its files under generated names. This copies one to the name that people know it by, which the
 * other application will show.
 */
async function underItsName(address: string, name = ''): Promise<string> {
  if (!name) return address;
  const copy = handedOver + encodeURIComponent(plainName(name));
  // The application that was given the last copy has probably read it by now.
  await files.remove(handedOver);
  // On a full phone there is no room for the copy: then the file goes out under its generated name.
  return files.copy(address, copy).then(
    () => copy,
    () => address,
  );
}

async function share(address: string, { mimeType, uti, title, name }: SharedFile): Promise<void> {
  const file = await underItsName(address, name);
  await sharing().shareAsync(file, { mimeType, UTI: uti, dialogTitle: title });
}

export const fileSharing = {
  isAvailable: (): Promise<boolean> => sharing().isAvailableAsync(),
  /** Has the person choose an application, which is given the file. */
  share,

  /** Opens a file in an application that can show its type. If there is none, the person is asked where to share it. */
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
