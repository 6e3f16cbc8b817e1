import { fields, isText, listOf } from '@/domain/base/shapes';
import type { MomentPhoto } from '@/domain/space/moments';
import { readDeviceJson } from '@/host/device/deviceValues';
import type { DeviceValues } from '@/store/storeContext';
import type { CaptureSubject } from './capture';

/** What was written and gathered for a moment, and not saved yet. */
export type CaptureDraft = { text: string; photos: MomentPhoto[] };

/** A moment of the kind "own" gets a new id whenever the form opens, so all of them share one draft. */
export function captureDraftKey(subject: CaptureSubject): string {
  if ('answerOnlyId' in subject) return `draft:moment:v1:answer:${subject.answerOnlyId}`;
  const { source } = subject;
  return `draft:moment:v1:${source.kind === 'own' ? 'own' : JSON.stringify(source)}`;
}

/** For an answer to a moment that is saved already. */
export const answerKey = (answerOnlyId: string) => captureDraftKey({ answerOnlyId });
/** For the moment of a wish that has come true. */
export const wishCaptureKey = (id: string) => captureDraftKey({ source: { kind: 'wish', id } });

const isDraft = fields<CaptureDraft>({
  text: isText,
  photos: listOf(fields<MomentPhoto>({ id: isText, uri: isText })),
});

export function readCaptureDraft(text: string | null | undefined): CaptureDraft | undefined {
  const draft = readDeviceJson(text);
  return isDraft(draft) ? draft : undefined;
}

export function addPhotoToCaptureDraft(deviceValues: DeviceValues, key: string, photo: MomentPhoto): void {
  const { text, photos } = readCaptureDraft(deviceValues.get(key)) ?? { text: '', photos: [] };
  deviceValues.set(key, JSON.stringify({ text, photos: [...photos, photo] }));
}

/** @param earlier the answer that the moment has already. The same text is not kept as a draft */
export function writeCaptureDraft(
  deviceValues: DeviceValues,
  key: string,
  { text, photos }: CaptureDraft,
  earlier = '',
): void {
  const next = text !== earlier || photos.length > 0 ? JSON.stringify({ text, photos }) : null;
  if (next !== (deviceValues.get(key) ?? null)) deviceValues.set(key, next);
}
