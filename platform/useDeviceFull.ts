import { useSyncExternalStore } from 'react';
import { deviceRoom } from './lastingStorage';

/** Whether the device has no room for what is done on it. It would be lost with the application. */
export const useDeviceFull = (): boolean =>
  useSyncExternalStore(deviceRoom.subscribe, () => deviceRoom.get().full);
