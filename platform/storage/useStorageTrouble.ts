import { useSyncExternalStore } from 'react';
import { deviceRoom, type StorageTrouble } from './lastingStorage';

/** Why what is done here isn't kept. It would be lost with the application. */
export const useStorageTrouble = (): StorageTrouble | undefined =>
  useSyncExternalStore(deviceRoom.subscribe, () => deviceRoom.get().trouble);
