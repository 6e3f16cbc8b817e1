import type { PairState, Person } from '@/domain/records/pairState';
import { need } from './reading';

/**
 * A long field isn't read with the rest of a state. What phones have to be told of it stands in a summary beside its
 * content, so it need not be read either to say that it is as it was.
 */
export type Summary = {
  isList: boolean;
  /** When phones get something else of it, although nobody changes it: the next game is long over. */
  until?: number;
  /** In which it lies. */
  parts: [key: string, length: number][];
} & Record<Person, Told>;

/** What one of the partners gets of it. */
export type Told = {
  tag: string;
  /** A hash of the references to its files. */
  files: string;
  /** In characters of JSON. */
  length: number;
  /** All of it, as it is stored. */
  asStored: boolean;
};

/** In characters of JSON. Tests make it smaller. */
export const longField = { from: 8000 };

/** What a person gets to see of these depends on others of them, or they are looked into with every request. */
export const alwaysRead: ReadonlySet<string> = new Set<keyof PairState | 'switches'>([
  'switches',
  'sharedEvents',
  'calendarPreferences',
  'calendarNotices',
  'dateSurprises',
  'favoriteActivities',
  'dismissedSuggestions',
]);

export const isLong = (field: string, content: string): boolean =>
  content.length > longField.from && /^[[{]/.test(content) && !alwaysRead.has(field);

const summaries = new WeakMap<object, Summary>();
const holes = new WeakSet<object>();

/** The summary of a long field as it was stored, whether the field was read or not. */
export const summaryOf = (value: unknown): Summary | undefined =>
  typeof value === 'object' && value !== null ? summaries.get(value) : undefined;

export const isHole = (value: unknown): boolean =>
  typeof value === 'object' && value !== null && holes.has(value);

export function summarise(value: object, summary: Summary): void {
  summaries.set(value, summary);
}

const formers = new WeakMap<object, unknown>();

/** The last value of the field that was read before it became a hole. */
export const formerOf = (hole: unknown): unknown => formers.get(Object(hole));

/**
 * Stands for a field that isn't read.
 *
 * @param before what was in its place
 */
export function holeFor(field: string, summary: Summary, before: unknown): object {
  const look = () => need({ fields: [field] });
  const hole = new Proxy(summary.isList ? [] : {}, {
    get: look,
    has: look,
    ownKeys: look,
    getOwnPropertyDescriptor: look,
    getPrototypeOf: look,
  });
  holes.add(hole);
  formers.set(hole, isHole(before) ? formerOf(before) : before);
  summaries.set(hole, summary);
  return hole;
}
