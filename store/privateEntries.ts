import type { Edit } from '@/domain/base/edits';
import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from './actions';

/** The lists of a pair whose entries have a `visibility`. */
export type EntryList = {
  [List in keyof PairState]-?: PairState[List] extends readonly (infer Entry)[]
    ? 'visibility' extends keyof Entry
      ? List
      : never
    : never;
}[keyof PairState];

/** The fields by which actions hold such an entry, such as `note` in "NOTE_SAVE". */
type NameInActions<Entry, Action = StoreAction> = Action extends unknown
  ? {
      [Name in keyof Action]: [Entry, Action[Name]] extends [Action[Name], Entry] ? Name : never;
    }[keyof Action]
  : never;

/**
 * By which name actions hold an entry of each list, and whether somebody can keep such an entry to themselves. Its record
 * has the same name in `resources.ts`, such as "note:ID".
 *
 * A private entry is never sent to the partner, goes along with its owner from every pair, and is deleted with their
 * account. Whatever sees to that takes the lists from here. People hide an entry by saving it as private, and not by an
 * action of its own, so that `asSent` knows.
 */
const lists = {
  sharedEvents: { entry: 'event', mayBePrivate: true },
  notes: { entry: 'note', mayBePrivate: true },
  wishes: { entry: 'wish', mayBePrivate: false },
  memories: { entry: 'memory', mayBePrivate: false },
} satisfies {
  [List in EntryList]: { entry: NameInActions<PairState[List][number]>; mayBePrivate: boolean };
};

type Lists = typeof lists;
/** The lists in which somebody can keep an entry to themselves. */
export type PrivateList = {
  [List in EntryList]: Lists[List]['mayBePrivate'] extends true ? List : never;
}[EntryList];

type Entry = PairState[EntryList][number];
type PrivateEntry = PairState[PrivateList][number];

export const entryLists = Object.keys(lists) as EntryList[];
export const privateLists = entryLists.filter((list): list is PrivateList => lists[list].mayBePrivate);
export const isPrivateList = (field: string) => privateLists.some((list) => list === field);

export const isPrivate = ({ visibility }: Pick<Entry, 'visibility'>): boolean => visibility === 'private';

/** The names of the records of the entries in a state, such as "note:ID". */
export const entryRecords = (
  state: Pick<PairState, EntryList>,
  isMeant: (entry: Entry) => boolean = () => true,
): string[] =>
  entryLists.flatMap((list) =>
    state[list].flatMap((entry) => (isMeant(entry) ? `${lists[list].entry}:${entry.id}` : [])),
  );

const nameIn = (action: StoreAction) =>
  privateLists.map((list) => lists[list].entry).find((name) => name in action);

/** The entry that an action saves, if it is one that somebody could keep to themselves. */
export function savedEntry(action: StoreAction): PrivateEntry | undefined {
  const name = nameIn(action);
  return name && (action as Partial<Record<typeof name, PrivateEntry>>)[name];
}

/** How a save tells what the entry was before: notes by their earlier version, other entries by what has changed. */
type Begun = { base?: Pick<PrivateEntry, 'visibility'>; edit?: Edit };

/** Whether an action makes an entry private that the partner could read. */
export function hidesEntry(action: StoreAction): boolean {
  const entry = savedEntry(action);
  if (!entry || !isPrivate(entry)) return false;
  const { base, edit } = action as Begun;
  return base ? !isPrivate(base) : Boolean(edit?.fields.includes('visibility') && !edit.isNew);
}

/** The same action, but the entry that it saves is private. */
export function savedAsPrivate(action: StoreAction): StoreAction {
  const name = nameIn(action);
  if (!name) return action;
  const { edit } = action as Begun;
  return {
    ...action,
    [name]: { ...savedEntry(action), visibility: 'private' },
    ...(edit && { edit: { ...edit, fields: [...edit.fields, 'visibility'] } }),
  };
}
