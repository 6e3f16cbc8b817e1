import { isRecord } from '@/domain/base/shapes';

/**
 * Records name an uploaded file by a reference, and whoever gets to see the record gets the file's address with
 * it. So a reference counts only where the application looks for one, and there it is checked as it comes in.
 * Anywhere else it is a text that somebody has written, maybe about a stranger's file.
 */
const MARK = 'brenta-file:remote/';
const ANSWER = 'activity-media:';
const addressFields: ReadonlySet<string> = new Set(['uri', 'imageUri', 'avatar']);

export const referenceTo = (path: string): string => MARK + path;

/** Where the file lies; undefined when this is no reference to an uploaded one. */
export const uploadedPath = (address: string): string | undefined =>
  address.startsWith(MARK) ? address.slice(MARK.length) : undefined;

/** The address in a field of a record, or in an answer with a photo or recording. */
export function addressIn(text: string, field: string): string | undefined {
  if (addressFields.has(field)) return text;
  // What people write to each other is no answer, whatever it looks like.
  if (field === 'text' || !text.startsWith(ANSWER)) return undefined;
  try {
    const { uri } = Object(JSON.parse(text.slice(ANSWER.length)));
    return typeof uri === 'string' ? uri : undefined;
  } catch {
    return undefined;
  }
}

/** The uploaded files that a record shows, as often as it does. */
export function referencesIn(value: unknown, field = ''): string[] {
  if (Array.isArray(value)) return value.flatMap((each) => referencesIn(each, field));
  if (isRecord(value)) return Object.entries(value).flatMap(([name, each]) => referencesIn(each, name));
  const address = typeof value === 'string' ? addressIn(value, field) : undefined;
  return address?.startsWith(MARK) ? [address] : [];
}

/** Quicker than looking through a record that has none. */
export const mayShowFiles = (json: string): boolean => json.includes(MARK);
