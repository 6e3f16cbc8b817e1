import { useEffect } from 'react';
import { guardUnload } from '@/platform/running/unloadGuard';

/** @param unsaved whether something would be lost if somebody closed the browser's page now */
export function useWebUnloadGuard(unsaved: boolean) {
  useEffect(() => (unsaved ? guardUnload() : undefined), [unsaved]);
}
