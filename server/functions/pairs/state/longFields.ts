import type { PairState, Person } from '@/domain/records/pairState';
import { need } from './reading';

/**
 * A long field isn't read with the rest of a state. This summary stands beside its content, and is enough to tell a
 * phone that the field hasn't changed.
 */
export type Summary = {
  isList: boolean;
  /**
   * Games only: the summary holds until this time. Then one more game has ended long ago, and phones get less of it,
   * although nobody has changed the field.
   */
  until?: number;
  /** The parts in which the field is stored, in their order. */
  parts: [key: string, length: number][];
} & Record<Person, Told>;

/** What one of the partners gets of a long field. */
export type Told = {
  tag: string;
  /** A hash of the references to its files. */
  files: string;
  /** In characters of JSON. */
  length: number;
  /** Whether they get all of it exactly as it is stored. */
  asStored: boolean;
};

/** Fields with more characters of JSON than this are long ones. Tests make it smaller. */
export const longField = { from: 8000 };

/**
 * Fields that are read with every state, however long they are. Either every request looks into them, or what a person
 * may see of one depends on another one, as with `calendarPreferences` and `sharedEvents`.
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

/** What is known of a long field without reading it (`Summary`). */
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
 * Makes a hole: it stands for a field that isn't read, and whoever looks into it has the field read.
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
