import { useSyncExternalStore } from 'react';
import { deviceRoom, type StorageTrouble } from './lastingStorage';

/** Why the device can't store what the person does, if that is so. It would all be lost when the application ends. */
export const useStorageTrouble = (): StorageTrouble | undefined =>
  useSyncExternalStore(deviceRoom.subscribe, () => deviceRoom.get().trouble);
