import { mayShowFiles, referencesIn } from '@/server/functions/mediaReferences';
import { type Entries, piecesTag } from './sectionPieces';
import { hashOf, LONGEST_TAG } from './tags';

/** What is known of one field of a state as it goes to a phone. */
export type Section = {
  /** Values with the same tag have the same content. */
  tag: string;
  /** References to the photos, recordings and other uploaded files in it. */
  media: string[];
  /** Roughly how many characters of JSON it takes. */
  length: number;
  /** Only for a long list or map: by them the server finds what has changed, and sends only that. */
  entries?: Entries;
};

/** What is known of one entry of a list or map. */
type Print = Pick<Section, 'tag' | 'media' | 'length'>;

/** In characters of JSON. Shorter fields are always sent whole. */
const LONG = 3000;

/** Objects in a state never change. So what was found out about one can be kept as long as it exists. */
const sections = new WeakMap<object, Section>();
const prints = new WeakMap<object, Print>();

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

export function sectionOf(value: unknown): Section {
  if (!isObject(value)) return print(value);
  let section = sections.get(value);
  if (!section) {
    section = describe(value);
    sections.set(value, section);
  }
  return section;
}

/**
 * Looks at each entry by itself, and remembers what it finds. So of a list with one new record only that one has to be
 * read.
 */
function describe(section: object): Section {
  const { keys, values } = entriesOf(section);
  const media = new Set<string>();
  let length = 0;
  let lastLong: number | undefined;
  const marks = values.map((value, place) => {
    length += keys?.[place]?.length ?? 0;
    if (typeof value === 'number') return value;
    const entry = isObject(value) ? printOf(value) : print(value);
    for (const reference of entry.media) media.add(reference);
    length += entry.length;
    if (!keys && entry.length >= LONG) lastLong = place;
    return entry.tag;
  });
  if (length < LONG) return { tag: tagOf(JSON.stringify(section)), media: [...media], length };
  const entries = { keys, values, marks, lastLong };
  return { tag: piecesTag(entries), media: [...media], length, entries };
}

/** The entries that get to a phone. JSON leaves out fields without a value, so these don't count. */
function entriesOf(section: object): Pick<Entries, 'keys' | 'values'> {
  if (Array.isArray(section)) return { values: section };
  const keys: string[] = [];
  const values: unknown[] = [];
  for (const key of Object.keys(section)) {
    const value = (section as Record<string, unknown>)[key];
    if (value === undefined) continue;
    keys.push(key);
    values.push(value);
  }
  return { keys, values };
}

function printOf(record: object): Print {
  let known = prints.get(record);
  if (!known) {
    known = print(record);
    prints.set(record, known);
  }
  return known;
}

/** References to the uploaded files in the records of a list or map. */
export const filesIn = (records: object): string[] => [
  ...new Set(Object.values(records).flatMap((value) => (isObject(value) ? printOf(value).media : []))),
];

function print(value: unknown): Print {
  const json = JSON.stringify(value) ?? '';
  const media = mayShowFiles(json) ? referencesIn(value) : [];
  return { tag: tagOf(json), media, length: json.length };
}

const tagOf = (json: string) => (json.length > LONGEST_TAG ? hashOf(json) : json);
