import { useState } from 'react';
import { useLatest } from '@/platform/running/useLatest';
import { useApp } from '@/store/storeContext';
import { type PhotoPlace, placedPicker } from './photoPlace';

/**
 * Lets the person take a photo or choose one. `kind` and `key` say what it is for, as in `PhotoPlace`. The result is
 * the same object at every render.
 */
export function usePhotoPicker(kind: PhotoPlace['kind'], key = '') {
  const { deviceValues } = useApp();
  const around = useLatest(() => ({ deviceValues, place: { kind, key } }));
  const [picker] = useState(() => placedPicker(around));
  return picker;
}
