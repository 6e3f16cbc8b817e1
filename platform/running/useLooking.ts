import { useSyncExternalStore } from 'react';
import { lifecycle, watchLifecycle } from './lifecycle';

const looking = () => lifecycle() === 'active';

/** Whether somebody is looking: the application is in front, or the browser's page is visible. */
export function useLooking(): boolean {
  return useSyncExternalStore(watchLifecycle, looking);
}
