import { useState } from 'react';
import { useLatest } from '@/platform/running/useLatest';
import { useApp } from '@/store/storeContext';
import { type PhotoPlace, placedPicker } from './photoPlace';

/** The camera and the library, for one place. It stays the same object. */
export function usePhotoPicker(kind: PhotoPlace['kind'], key = '') {
  const { deviceValues } = useApp();
  const around = useLatest(() => ({ deviceValues, place: { kind, key } }));
  const [picker] = useState(() => placedPicker(around));
  return picker;
}
