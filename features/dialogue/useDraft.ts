import { useLatest } from '@/platform/useLatest';
import { useApp, useDeviceValue } from '@/store/storeContext';

const KEY = 'dialogue-draft';

/** What is typed and not sent. The device keeps it: a phone may end the application between two words. */
export function useDraft(): [draft: string, setDraft: (text: string) => void] {
  const { deviceValues } = useApp();
  const draft = useDeviceValue(deviceValues, KEY) ?? '';
  return [draft, useLatest((text: string) => deviceValues.set(KEY, text || null))];
}
