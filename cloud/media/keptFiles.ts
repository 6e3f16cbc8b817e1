import type { DeviceFiles } from '@/platform/filesTypes';
import type { DeviceStorage } from '@/platform/storageTypes';

/** What people have picked, recorded and opened on this device. It lies together, whoever was signed in. */
export function createKeptFiles(
  files: Pick<DeviceFiles, 'documents' | 'cache' | 'list' | 'remove'>,
  storage: Pick<DeviceStorage, 'keys' | 'getItem'>,
) {
  const folders = [`${files.documents}brenta-photos/`, `${files.documents}brenta-files/`, files.cache];

  /** The names of all files and folders that something stored still speaks of. */
  async function namesInUse(): Promise<Set<string>> {
    const names = new Set<string>();
    for (const key of await storage.keys()) {
      const text = (await storage.getItem(key)) ?? '';
      for (const [address] of text.matchAll(/file:[^"\\\s]+/g)) {
        for (const name of address.split('/')) names.add(name);
      }
    }
    return names;
  }

  return {
    /** Removes what nobody on this device needs. Others who sign in here may still have something to send. */
    async clearKeptFiles(): Promise<void> {
      const kept = (await Promise.all(folders.map(files.list))).flat();
      const inUse = await namesInUse();
      const isInUse = (address: string) => inUse.has(address.replace(/\/$/, '').split('/').at(-1) ?? '');
      for (const address of kept) if (!isInUse(address)) await files.remove(address);
    },
  };
}
