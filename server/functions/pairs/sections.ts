import { createHash } from 'node:crypto';
import { mayShowFiles, referencesIn } from '@/server/functions/mediaReferences';

/** What is known of one field of a state as it goes to a phone. */
export type Section = {
  /** The same text means the same content. */
  tag: string;
  /** References to the uploaded files that it shows. */
  media: string[];
};

const LONGEST_TAG = 22;

/** Objects in a state never change, so what was found out about one holds for as long as it lives. */
const known = new WeakMap<object, Section>();

export function sectionOf(value: unknown): Section {
  if (typeof value !== 'object' || value === null) return describe(value);
  let section = known.get(value);
  if (!section) {
    section = describe(value);
    known.set(value, section);
  }
  return section;
}

function describe(value: unknown): Section {
  const json = JSON.stringify(value) ?? '';
  const media = mayShowFiles(json) ? [...new Set(referencesIn(value))] : [];
  return { tag: json.length > LONGEST_TAG ? hashOf(json) : json, media };
}

export const hashOf = (text: string): string =>
  createHash('sha256').update(text).digest('base64url').slice(0, LONGEST_TAG);
