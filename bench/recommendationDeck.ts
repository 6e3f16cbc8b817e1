/*
 * Compares two costs of the recommendation deck: finding that there is nothing to update, and
 * preparing a deck from nothing. A long made-up history of one pair feeds both, and a deck
 * prepared from it, with its beginning marked as viewed, serves as the current one. Both calls get
 * the same state and the same moment, and their quotient is the result.
 */
import { catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import {
  prepareRecommendationDeck,
  type RecommendationDeck,
  updateRecommendationDeck,
} from '@/domain/recommendation/recommendationDeck';
import type { DateSession } from '@/domain/records/dates';
import type { TableGame } from '@/domain/records/games';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { Result } from './run';

const DAY = 86_400_000;

const questionnaire = (support: string, together: string) => ({
  version: 1 as const,
  revision: support,
  answers: [support, 'advice', together].map((choice) => ({ choices: [choice], text: '' })),
  updatedAt: 1,
});

/** A couple after two years with the application: something every day, a date every week. */
function busyPair(now: number): Parameters<typeof updateRecommendationDeck>[0] {
  const materials = catalogueMaterials.filter(({ date }) => !date);
  const dates = catalogueMaterials.filter(({ date }) => date);
  // Spreads `count` items evenly over 730 days, oldest first, with the partners taking turns. For
  // 100 items the first lies 730 days back, the second 722.7 and the last 7.3, so none falls on
  // `now` itself.
  const history = <Item>(count: number, make: (index: number, at: number, by: Person) => Item) =>
    Array.from({ length: count }, (_, index) =>
      make(index, now - ((count - index) * 730 * DAY) / count, index % 2 ? 'me' : 'partner'),
    );
  const state: Partial<PairState> = {
    activePerson: 'me',
    selfName: 'Аня',
    partnerName: 'Лев',
    moods: {
      me: { value: 'Норм', need: 'play', at: now },
      partner: { value: 'Грустно', need: 'talk', at: now },
    },
    personalNuances: { me: questionnaire('hugs', 'play'), partner: questionnaire('words', 'talk') },
    scenarioSessions: history(730, (index, at, invitedBy): ScenarioSession => {
      // Steps of seven vary the order, and the remainder wraps around at the end of the list. With
      // an empty list the index would be NaN and the destructuring would throw.
      const { id, title, prompt } = materials[(index * 7) % materials.length] as (typeof materials)[number];
      const answers = { [id]: { me: 'Чай', partner: 'Кофе' } };
      const cards = [{ id, prompt }];
      return {
        id: `${index}`,
        gameId: id,
        title,
        createdAt: at,
        endedAt: at,
        cards,
        index: 0,
        answers,
        invitedBy,
      };
    }),
    dateSessions: history(100, (index, at, startedBy): DateSession => {
      const { id, title } = dates[index % dates.length] as (typeof dates)[number];
      return { id: `${index}`, materialId: id, title, startedBy, createdAt: at, endedAt: at };
    }),
    tableGames: history(60, (index, at, owner): TableGame => {
      const moves = Array.from({ length: 10 }, () => ({ kind: 'truth' as const, index, by: owner, at }));
      return {
        id: `${index}`,
        gameId: 'truth-or-dare',
        mode: 'two-devices',
        owner,
        participants: ['me', 'partner'],
        truth: { history: moves },
      } as Partial<TableGame> as TableGame;
    }),
    guessGames: [],
    aiCards: [],
    aiPreferences: {},
    sharedEvents: [],
    moodFeedback: [],
    activitySpark: {
      adult: { me: 'ask', partner: 'ask' },
      recent: {
        me: materials.slice(0, 300).map(({ id }, index) => ({ key: `game:${id}`, at: index })),
        partner: [],
      },
    },
  };
  // The cast hides that the object is partial: a field not set above is undefined at run time, so
  // it has to be added here once the deck reads it.
  return state as PairState;
}

/** Milliseconds for one call. */
function timeOf(work: () => void, calls: number): number {
  const start = performance.now();
  for (let call = 0; call < calls; call += 1) work();
  return (performance.now() - start) / calls;
}

/** The deck is asked to update on every change of the pair's state: that has to cost next to nothing. */
export function run(): Result[] {
  const now = Date.now();
  const state = busyPair(now);
  const fresh = prepareRecommendationDeck(state, undefined, now);
  const deck: RecommendationDeck = { ...fresh, cursor: 29, viewed: fresh.queue.slice(0, 30) };
  // An update with nothing to do returns the very object it was given. This check makes sure that
  // the timing below measures that path and not a renewal.
  if (updateRecommendationDeck(state, deck, now) !== deck) throw new Error('There was something to update');

  let idle = Number.POSITIVE_INFINITY;
  let renewal = Number.POSITIVE_INFINITY;
  for (let round = 0; round < 40; round += 1) {
    // A single idle call may be too short to time, so each sample averages 100, while a renewal
    // gets by with two. The minimum over 40 rounds leaves out disturbed samples.
    idle = Math.min(
      idle,
      timeOf(() => updateRecommendationDeck(state, deck, now), 100),
    );
    renewal = Math.min(
      renewal,
      timeOf(() => prepareRecommendationDeck(state, undefined, now), 2),
    );
  }
  return [{ name: 'recommendation deck, nothing to update', ratio: idle / renewal, limit: 0.01 }];
}
