import { isText, optional, fields as shape } from '@/domain/base/shapes';
import type { SharedEvent } from '@/domain/records/calendar';
import { readDeviceJson } from '@/host/device/deviceValues';
import { useApp, useDeviceValue } from '@/store/storeContext';

type Words = Partial<Pick<SharedEvent, 'title' | 'note'>>;

const areWords = shape<Words>({ title: optional(isText), note: optional(isText) });

/** What has been written in the form of an entry, and is there again when the form was left without saving. */
export function useEventWords({ id, profileKey, activity }: SharedEvent, existing: boolean) {
  const { deviceValues } = useApp();
  // A new entry has another id every time.
  const key = `draft:event:${existing ? id : `new:${profileKey ?? activity?.id ?? ''}`}`;
  const stored = readDeviceJson(useDeviceValue(deviceValues, key));
  const words = areWords(stored) ? stored : {};
  return {
    words,
    keepWords: (changes: Words) => deviceValues.set(key, JSON.stringify({ ...words, ...changes })),
    forgetWords: () => deviceValues.set(key, null),
  };
}
