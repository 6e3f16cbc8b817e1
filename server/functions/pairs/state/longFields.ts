import type { PairState, Person } from '@/domain/records/pairState';
import { need } from './reading';

/**
 * A long field isn't read with the rest of a state. This summary stands beside its content, and is enough to tell a
 * phone that the field hasn't changed.
 */
export type Summary = {
  isList: boolean;
  /** Only for lists of games: when this summary is out of date, in milliseconds since 1970 (`gameSummaries.ts`). */
  until?: number;
  /** The parts in which the field is stored, in their order. */
  parts: [key: string, length: number][];
} & Record<Person, Told>;

/** Describes a long field as one of the partners gets it, without its content. */
export type Told = {
  tag: string;
  /** A hash of the references to uploaded files that the field contains. */
  files: string;
  /** In characters of JSON. */
  length: number;
  /** Whether the server can send this partner the stored text as it is, without leaving anything out. */
  asStored: boolean;
};

/** Fields with more characters of JSON than this are long ones. Tests make it smaller. */
export const longField = { from: 8000 };

/**
 * Fields that are read with every state, however long they are. Either every request needs them, or they tell what has
 * to be hidden from a person: by `sharedEvents`, the server knows which plans are the partner's private ones.
 */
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
 * Makes a hole, which stands for a field that isn't read yet. Code that looks into the hole throws `Missing`. Then the
 * field is read, and the code runs again: see `reading.ts`.
 *
 * @param before what the state had in its place, to which `formerOf` leads back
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
