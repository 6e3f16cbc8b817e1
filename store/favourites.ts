/*
 * Reduces the actions on favourites, saved dates, seen suggestions and adult content to a new pair
 * state, and rebuilds the same data from storage. A favourite's `by` names the one person who
 * marked it, and without `by` it counts as marked by both. `savedDates` is derived from the
 * favourites after a change to a date, so the two lists agree. A refused action gives back the
 * same state object. The restore functions take unknown input and drop entries that don't have the
 * right shape.
 */
import { serverNow } from '@/domain/base/clocks';
import { fields, fieldsOf, isPerson, isWritten, oneOf, optional } from '@/domain/base/shapes';
import { adultContentAge, adultContentPreference } from '@/domain/pair/adultContent';
import { otherPerson } from '@/domain/pair/persons';
import type { PairState, Person } from '@/domain/records/pairState';
import type {
  ActivitySpark,
  AdultChoice,
  FavoriteActivity,
  PairFavorite,
  RecentActivity,
} from '@/domain/records/preferences';
import type { ActionOf } from './actions';
import { isSecretDate } from './dates/dateSurprises';

/**
 * What the partners like, and what they have seen lately. Saved dates are kept twice, in `savedDates` and
 * among `favoriteActivities`, and both are changed together.
 */

export const activityRecentLimit = 1024;
/**
 * Counted in characters of one key, while `activityRecentLimit` counts the entries of one person.
 */
const RECENT_KEY_LIMIT = 500;

type FavouriteAction = ActionOf<'ACTIVITY_FAVORITE_TOGGLE' | 'DATE_SAVE' | 'SPARK_ADULT' | 'SPARK_SEEN'>;

export function reduceFavourites(state: PairState, action: FavouriteAction): PairState {
  switch (action.type) {
    case 'ACTIVITY_FAVORITE_TOGGLE':
      return toggleFavourite(state, action);
    case 'DATE_SAVE':
      return saveDate(state, action.id);
    case 'SPARK_ADULT':
      return chooseAdultContent(state, action.person, action.choice);
    case 'SPARK_SEEN':
      return recordSparkView(state, action.person, action.key, action.now ?? serverNow());
    default:
      // An action type added to the union without a case stops compiling here. At run time an
      // unknown type leaves the state as it is.
      action satisfies never;
      return state;
  }
}

// --- Favourite activities and saved dates

export const favoriteKey = ({ kind, id }: FavoriteActivity): string => `${kind}:${id}`;

export function isActivityFavorite(
  state: Pick<PairState, 'favoriteActivities'>,
  item: FavoriteActivity,
): boolean {
  // Kind and id decide together, so a game and a date with the same id stay apart. Who marked the
  // item plays no part.
  const key = favoriteKey(item);
  return state.favoriteActivities.some((favourite) => favoriteKey(favourite) === key);
}

function toggleFavourite(
  state: PairState,
  { item, on, now = serverNow() }: ActionOf<'ACTIVITY_FAVORITE_TOGGLE'>,
): PairState {
  // An action without an item falls through to the check below and is refused there instead of
  // throwing. A "checkin" can't be toggled either, though a stored one is kept.
  const { kind, id } = item ?? {};
  if (typeof id !== 'string' || !id.trim() || (kind !== 'game' && kind !== 'date')) return state;
  const { activePerson } = state;
  const standing = state.favoriteActivities.find((favourite) => favoriteKey(favourite) === favoriteKey(item));
  const isSecret = isSecretDate(state, id, activePerson, now);
  // The partner has marked this activity, and now the person marks it, too: it counts as marked by both. If the person
  // can't see the partner's mark (`isSecret`), a press never means to remove that mark.
  const joins = (on === true || isSecret) && standing?.by !== undefined && standing.by !== activePerson;
  // An item that stands is removed unless this press adds the person's mark to the partner's.
  const remove = standing !== undefined && !joins;
  // Asked for "on" when the person's mark stands, or for "off" when there is nothing of theirs to
  // remove, both sides are equal and nothing changes. Without `on` they never are, so the press
  // flips the mark.
  if (on === remove) return state;
  // `without` filters into a new array, so the pushes below don't touch the list in the old state.
  const favoriteActivities = without(state.favoriteActivities, item);
  // Leaving `by` out is what records a joint mark: if the partner's mark stands and the person
  // joins it, the entry is written again with no `by`.
  if (!remove) favoriteActivities.push({ kind, id, ...(!joins && { by: activePerson }) });
  // Both had marked it, and the person can't see the partner's mark. So only the person's own mark goes.
  else if (isSecret && !standing?.by) favoriteActivities.push({ kind, id, by: otherPerson(activePerson) });
  if (kind === 'game') return { ...state, favoriteActivities };
  return { ...state, favoriteActivities, savedDates: datesIn(favoriteActivities) };
}

function saveDate(state: PairState, id: string): PairState {
  if (typeof id !== 'string') return state;
  const item: PairFavorite = { kind: 'date', id, by: state.activePerson };
  const others = without(state.favoriteActivities, item);
  // `savedDates` decides the direction: a listed id is taken out, another is added at the end
  // under the active person. Filtering first keeps one entry for each key.
  const favoriteActivities = state.savedDates.includes(id) ? others : [...others, item];
  return { ...state, favoriteActivities, savedDates: datesIn(favoriteActivities) };
}

/** The saved dates, as `savedDates` lists them. */
export const datesIn = (favourites: PairFavorite[]): string[] =>
  favourites.flatMap(({ kind, id }) => (kind === 'date' ? id : []));

function without(favourites: PairFavorite[], item: FavoriteActivity): PairFavorite[] {
  // The key is worked out once for the whole pass. Every entry with it goes, whoever marked it.
  const key = favoriteKey(item);
  return favourites.filter((favourite) => favoriteKey(favourite) !== key);
}

/**
 * For dates, `savedDates` has the last word: a stored date favourite that it doesn't list is
 * dropped, and a listed one without a favourite gets an entry with no `by`. With favourites date:a
 * and game:b and saved dates a and c, the result is game:b, date:a, date:c.
 */
export function restoreActivityFavorites(stored: unknown, savedDates: string[]): PairFavorite[] {
  const favourites = (Array.isArray(stored) ? stored : []).filter(isFavourite);
  // Among stored duplicates the later entry wins.
  const byKey = new Map(favourites.map((item) => [favoriteKey(item), item]));
  const dates = [...new Set(savedDates)].map(
    (id): PairFavorite => byKey.get(`date:${id}`) ?? { kind: 'date', id },
  );
  return [...[...byKey.values()].filter(({ kind }) => kind !== 'date'), ...dates];
}

const isFavourite = fields<PairFavorite>({
  kind: oneOf('game', 'date', 'checkin'),
  id: isWritten,
  by: optional(isPerson),
});

// --- Whether a person wants adult content, and which suggestions they have seen

const choices: readonly unknown[] = ['ask', 'allowed', 'blocked'] satisfies AdultChoice[];

export function restoreActivitySpark(stored?: unknown): ActivitySpark {
  const { adult, recent } = fieldsOf(stored);
  // A choice that is missing or unknown is restored as "ask".
  const choiceOf = (person: Person) => {
    const choice = fieldsOf(adult)[person];
    return choices.includes(choice) ? (choice as AdultChoice) : 'ask';
  };
  const recentOf = (person: Person) => {
    const list = fieldsOf(recent)[person];
    const entries = new Map<string, RecentActivity>();
    for (const entry of Array.isArray(list) ? list : []) {
      const { key, at } = fieldsOf(entry);
      // For a repeated key the Map keeps the place of the first entry and the time of the last.
      if (isRecentKey(key) && isTime(at)) entries.set(key, { key, at });
    }
    // New views are added at the end, so cutting from the front drops the oldest places.
    return [...entries.values()].slice(-activityRecentLimit);
  };
  return {
    adult: { me: choiceOf('me'), partner: choiceOf('partner') },
    recent: { me: recentOf('me'), partner: recentOf('partner') },
  };
}

export function recordSparkView(state: PairState, person: Person, key: string, at: number): PairState {
  // People record only their own views. A time that is negative or not finite is refused, as it
  // would be on restoring.
  if (person !== state.activePerson || !isRecentKey(key) || !isTime(at)) return state;
  const { activitySpark } = state;
  const seen = activitySpark.recent[person];
  const last = seen[seen.length - 1];
  // The same view reported twice in a row keeps the state object, so nothing counts as changed.
  if (last?.key === key && last.at === at) return state;
  // A key seen before moves to the end with its new time. With 1024 other entries already there,
  // the first one falls out.
  const recent = [...seen.filter((entry) => entry.key !== key), { key, at }].slice(-activityRecentLimit);
  return {
    ...state,
    activitySpark: { ...activitySpark, recent: { ...activitySpark.recent, [person]: recent } },
  };
}

function chooseAdultContent(state: PairState, person: Person, choice: AdultChoice): PairState {
  // Nobody can choose for the partner.
  if (person !== state.activePerson || !choices.includes(choice)) return state;
  // Only "allowed" depends on age, so a minor can still choose "blocked" or "ask".
  if (choice === 'allowed' && adultContentAge(state, person) === 'minor') return state;
  // A person of unknown age who has never chosen counts as "blocked". If they choose "blocked", nothing is stored.
  if (adultContentPreference(state, person) === choice) return state;
  const { activitySpark } = state;
  return {
    ...state,
    activitySpark: { ...activitySpark, adult: { ...activitySpark.adult, [person]: choice } },
  };
}

const isRecentKey = (key: unknown): key is string =>
  typeof key === 'string' && key.length <= RECENT_KEY_LIMIT && /^(?:question|task|game):/.test(key);

/**
 * `Number.isFinite` doesn't convert strings, so "5" is refused.
 */
const isTime = (at: unknown): at is number => Number.isFinite(at) && Number(at) >= 0;
