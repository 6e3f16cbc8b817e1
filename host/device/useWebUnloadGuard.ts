import { useEffect } from 'react';
import { guardUnload } from '@/platform/running/unloadGuard';

/** @param unsaved something would be lost with the page */
export function useWebUnloadGuard(unsaved: boolean) {
  useEffect(() => (unsaved ? guardUnload() : undefined), [unsaved]);
}
