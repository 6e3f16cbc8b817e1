import type { AccountSnapshot } from '@/domain/records/account';
import type { AccountState } from './accountCore';

/**
 * The fields of the account's snapshot that no screen reads, since screens get the pair's state from `useApp`. So a
 * change of these fields doesn't count for `createShownAccount`.
 */
const ofThePairsState: ReadonlySet<string> = new Set<keyof AccountSnapshot>([
  'state',
  'revision',
  'stateTag',
  'sectionTags',
  'signalRevision',
  'mediaTag',
  'mediaUrls',
]);

/** Makes a function that answers the same account object as before, unless a field that screens read has changed. */
export function createShownAccount() {
  let shown: AccountState | undefined;
  return (state: AccountState): AccountState => {
    if (!shown || !looksTheSame(shown, state)) shown = state;
    return shown;
  };
}

function looksTheSame(a: AccountState, b: AccountState): boolean {
  const [known, next] = [a.snapshot, b.snapshot];
  const sameSnapshot =
    known === next ||
    (known !== undefined &&
      next !== undefined &&
      Boolean(known.state) === Boolean(next.state) &&
      sameFields(known, next, ofThePairsState));
  return sameSnapshot && sameFields(a, b, new Set(['snapshot']));
}

function sameFields<Fields extends object>(a: Fields, b: Fields, but: ReadonlySet<string>): boolean {
  const names = Object.keys({ ...a, ...b }) as (keyof Fields & string)[];
  return names.every((name) => but.has(name) || a[name] === b[name]);
}
