import type { StoreAction } from '@/store/actions';
import { isLocalMedia } from './localMedia';

const ANSWER_MARK = 'activity-media:';
const addressFields = new Set(['uri', 'imageUri', 'avatar']);
/**
 * Fields with a copy of a note, a wish or the message that is replied to. The server makes that copy itself, so nothing in
 * them is uploaded.
 */
const copies = new Set(['sharedNote', 'sharedWish', 'replyTo']);

/** Copies the value, and calls `replace` for the address of each file on this device to get another one for it. */
export function replaceLocalMedia<Value>(value: Value, replace: (address: string) => string): Value {
  const walk = (part: unknown, field: string): unknown => {
    if (typeof part === 'string') {
      if (addressFields.has(field)) return isLocalMedia(part) ? replace(part) : part;
      // The field "text" holds what somebody has typed, even if it begins with `ANSWER_MARK`.
      if (field === 'text' || !part.startsWith(ANSWER_MARK)) return part;
      const answer = recordAfterMark(part);
      return answer ? ANSWER_MARK + JSON.stringify(walk(answer, '')) : part;
    }
    if (typeof part !== 'object' || !part || copies.has(field)) return part;
    if (Array.isArray(part)) return part.map((each) => walk(each, field));
    return Object.fromEntries(Object.entries(part).map(([name, each]) => [name, walk(each, name)]));
  };
  return walk(value, '') as Value;
}

const found = new WeakMap<StoreAction, readonly string[]>();

/** The files on this device that an action names, each once. */
export function localMediaIn(action: StoreAction): readonly string[] {
  const known = found.get(action);
  if (known) return known;
  const addresses = new Set<string>();
  replaceLocalMedia(action, (address) => {
    addresses.add(address);
    return address;
  });
  const list = [...addresses];
  found.set(action, list);
  return list;
}

export const hasLocalMedia = (action: StoreAction) => localMediaIn(action).length > 0;

function recordAfterMark(text: string): unknown {
  try {
    return JSON.parse(text.slice(ANSWER_MARK.length));
  } catch {
    return undefined;
  }
}
