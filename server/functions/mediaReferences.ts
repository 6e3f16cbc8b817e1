import { mediaMark } from '@/domain/activities/answers';
import { remoteMark } from '@/domain/base/remoteMedia';
import { isPerson, isRecord } from '@/domain/base/shapes';

/**
 * The fields in which a record refers to an uploaded file. Whoever gets to see the record gets the file's address with
 * it. So the server checks what a phone sends in these fields. In any other field, what looks like a reference is only
 * a text, and opens no file.
 */
const addressFields: ReadonlySet<string> = new Set(['uri', 'imageUri', 'avatar']);

export const referenceTo = (path: string): string => remoteMark + path;

/** Where the file lies; undefined when this is no reference to an uploaded one. */
export const uploadedPath = (address: string): string | undefined =>
  /^brenta-file:remote\/([\w./-]{1,200})$/.exec(address)?.[1];

function addressOfAnswer(text: string): string[] {
  if (!text.startsWith(mediaMark)) return [];
  try {
    const { uri } = Object(JSON.parse(text.slice(mediaMark.length)));
    return typeof uri === 'string' ? [uri] : [];
  } catch {
    return [];
  }
}

/**
 * All addresses of files in a record, each as often as it stands there. An answer can have one as well: it stands under
 * `answer`, or within `answers` under a person's slot. Any other text is just a text, whatever it looks like.
 */
export function addressesIn(value: unknown, field = '', amongAnswers = false): string[] {
  if (Array.isArray(value)) return value.flatMap((each) => addressesIn(each, field, amongAnswers));
  if (isRecord(value)) {
    const among = amongAnswers || field === 'answers';
    return Object.entries(value).flatMap(([name, each]) => addressesIn(each, name, among));
  }
  if (typeof value !== 'string') return [];
  if (addressFields.has(field)) return [value];
  return field === 'answer' || (amongAnswers && isPerson(field)) ? addressOfAnswer(value) : [];
}

/** The references to uploaded files in a record, each as often as it stands there. */
export const referencesIn = (value: unknown): string[] =>
  addressesIn(value).filter((address) => uploadedPath(address) !== undefined);

/** A quick test that spares looking through a record without files. */
export const mayShowFiles = (json: string): boolean => json.includes(remoteMark);
