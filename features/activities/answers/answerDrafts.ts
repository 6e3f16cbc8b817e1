import type { Person } from '@/domain/base/common';
import { readDeviceJson } from '@/host/device/deviceValues';
import type { Store } from '@/store/storeContext';

// The draft of an answer stays on the device, in `deviceValues`. The action `QUESTION_DRAFT` stores its text there as
// `draft:KEY`. A begun drawing is stored as `drawing:KEY`.

type Device = Pick<Store, 'dispatch' | 'deviceValues'>;

export const drawingDraftKey = (key: string): string => `drawing:${key}`;

export function drawingDraftPaths(text: string | null | undefined): string[] {
  const stored = readDeviceJson(text);
  return Array.isArray(stored) && stored.every((stroke) => typeof stroke === 'string') ? stored : [];
}

export function clearAnswerDraft(device: Device, key: string, person: Person, drawing = false): void {
  device.dispatch({ type: 'QUESTION_DRAFT', key, person, text: '' });
  if (drawing) device.deviceValues.set(drawingDraftKey(key), null);
}

/** Moves a draft and its drawing to another key. `text` is what has been typed so far. */
export function moveAnswerDraft(
  device: Device,
  from: string,
  to: string,
  person: Person,
  text: string,
): void {
  const drawing = device.deviceValues.get(drawingDraftKey(from));
  device.dispatch({ type: 'QUESTION_DRAFT', key: to, person, text });
  if (drawing) device.deviceValues.set(drawingDraftKey(to), drawing);
  clearAnswerDraft(device, from, person, Boolean(drawing));
}
