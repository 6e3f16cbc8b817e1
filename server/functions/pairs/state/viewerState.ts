import { dayStamp } from '@/domain/base/localTime';
import type { GuessGame, TableGame } from '@/domain/records/games';
import type { PairState, Person } from '@/domain/records/pairState';
import { canReadEntry } from '@/domain/space/sharedRecords';
import { dateSurprisesFor, favouritesFor } from '@/store/dates/dateSurprises';
import { projectGuessSession } from '@/store/games/guessRounds';
import { tableGameView } from '@/store/games/tableGameRules';
import { type EntryList, entryLists } from '@/store/privateEntries';
import { type GameWatch, guessGameSummary, summarised, tableGameSummary } from './gameSummaries';
import { isHole } from './longFields';

/**
 * Memoized results for one person, each with what it was made from (`from`). While these are the same objects, the
 * result is the same object, too.
 */
export type Projections = Map<string, { from: unknown[]; value: unknown }>;

export function project<Value>(
  projections: Projections,
  name: string,
  from: unknown[],
  make: () => Value,
): Value {
  const known = projections.get(name);
  if (known?.from.every((each, index) => each === from[index])) return known.value as Value;
  const value = make();
  projections.set(name, { from, value });
  return value;
}

/**
 * Takes out what this person must not learn: the partner's private entries, where a secret date leads, what the partner
 * has picked in an open round. A phone would only hide it, so it must not leave the server.
 */
export function viewerState(state: PairState, projections: Projections, watch: GameWatch): PairState {
  const { activePerson: person, sharedEvents } = state;
  const from = <Value>(name: string, parts: unknown[], make: () => Value) =>
    project(projections, name, parts, make);
  // Also leaves out what is marked as private in lists where nobody can make it so today: old records may be.
  const readable = Object.fromEntries(
    entryLists.map((list) => {
      const entries: Parameters<typeof canReadEntry>[0][] = state[list];
      const seen = () => entries.filter((entry) => canReadEntry(entry, person));
      return [list, isHole(entries) ? entries : from(list, [entries], seen)];
    }),
  ) as Pick<PairState, EntryList>;

  const hidden = from('hidden', [sharedEvents], () => {
    const events = sharedEvents.filter((event) => !canReadEntry(event, person));
    return new Set(events.map(({ id }) => id));
  });
  const withoutHidden = <Value>(values: Record<string, Value>): Record<string, Value> => {
    if (hidden.size === 0) return values;
    // The keys of reminders are the entry's id, or the person and the id.
    const isHidden = (key: string) => hidden.has(key) || hidden.has(key.replace(/^(me|partner):/, ''));
    return Object.fromEntries(Object.entries(values).filter(([key]) => !isHidden(key)));
  };

  const { calendarPreferences, calendarNotices, dateSurprises, guessGames, tableGames } = state;
  const { dismissedSuggestions, favoriteActivities } = state;
  /** Remembers how this person sees each game. So after a move in one game, only that game is worked out again. */
  const games = <Game extends TableGame | GuessGame>(
    name: string,
    stored: Game[],
    summary: (game: Game) => Game,
    view: (game: Game, person: Person) => Game | null,
  ) => {
    if (isHole(stored)) return stored;
    const summaries = summarised(stored, watch);
    const views = from(`${name}:views`, [], () => [new WeakMap<Game, Game>(), new WeakMap<Game, Game>()]);
    return from(name, [stored, [...summaries].join()], () =>
      stored.flatMap((game) => {
        const isSummary = summaries.has(game.id);
        const known = views[Number(isSummary)];
        const seen = known?.get(game) ?? view(isSummary ? summary(game) : game, person);
        if (seen) known?.set(game, seen);
        return seen ?? [];
      }),
    );
  };
  return {
    ...state,
    // The partner's dismissed suggestions may name entries that only the partner may know of.
    dismissedSuggestions: from('dismissedSuggestions', [dismissedSuggestions[person]], () => ({
      me: [],
      partner: [],
      [person]: dismissedSuggestions[person],
    })),
    ...readable,
    sharedEvents: from('sharedEvents:once', [sharedEvents], () => {
      // Of somebody's birthday there may be a second entry, which their partner has noted: see `arrivingEvent`.
      const dates = new Map<string, unknown>();
      for (const event of sharedEvents)
        if (event.profileKey && !dates.has(event.profileKey)) dates.set(event.profileKey, event);
      return readable.sharedEvents.filter(
        (event) => !event.profileKey || dates.get(event.profileKey) === event,
      );
    }),
    calendarPreferences: from(
      'calendarPreferences',
      [calendarPreferences, hidden],
      (): Record<Person, PairState['calendarPreferences'][Person]> => ({
        me: withoutHidden(calendarPreferences.me),
        partner: withoutHidden(calendarPreferences.partner),
      }),
    ),
    calendarNotices: from('calendarNotices', [calendarNotices, hidden], () => withoutHidden(calendarNotices)),
    favoriteActivities: isHole(favoriteActivities)
      ? favoriteActivities
      : from('favoriteActivities', [favoriteActivities, dateSurprises, dayStamp()], () =>
          favouritesFor(state, person, Date.now()),
        ),
    dateSurprises: from('dateSurprises', [dateSurprises], () => dateSurprisesFor({ dateSurprises }, person)),
    guessGames: games('guessGames', guessGames, guessGameSummary, projectGuessSession),
    tableGames: games('tableGames', tableGames, tableGameSummary, tableGameView),
  };
}
