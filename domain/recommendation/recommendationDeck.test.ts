/*
 * Follows a deck of activities through its life: it is drawn, stored as JSON, opened again and
 * brought up to date as the pair's state changes. Most tests start from one shared deck, `shown`,
 * whose second card is on the screen, and lay a few changed fields over `pair`. The main promise
 * they check is that cards up to the current one stay in place while those behind it may be drawn
 * anew. The last tests cover which sessions count as completed and where activities seen before
 * end up.
 */
import {
  catalogueCollection,
  catalogueMaterial,
  catalogueMaterials,
  withCatalogueUpdate,
} from '@/domain/catalogue/liveCatalogue';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { seededDraws } from './randomDraws';
import {
  completionReceipts,
  prepareRecommendationDeck,
  type RecommendationDeck,
  updateRecommendationDeck,
} from './recommendationDeck';
import { materialKey } from './recommendationOrder';

// Always the same decks: some activities share their text, and one random deck in a hundred begins with two of these.
jest.spyOn(Math, 'random').mockImplementation(seededDraws('a deck'));

const DAY = 86_400_000;
const now = new Date(2024, 4, 10, 12).getTime();
const allKeys = catalogueMaterials.map(materialKey);

/**
 * The two needs differ on purpose: `talk` and `play` give the deck a second need to turn to after
 * two completed activities.
 */
const pair = {
  activePerson: 'me',
  personalNuances: {},
  aiPreferences: {},
  activitySpark: { adult: { me: 'allowed' }, recent: {} },
  moods: { me: { value: 'Норм', need: 'talk', at: now }, partner: { value: 'Норм', need: 'play', at: now } },
  moodFeedback: [],
  sharedEvents: [],
  scenarioSessions: [],
  dateSessions: [],
  tableGames: [],
  guessGames: [],
} as unknown as PairState;

/** Both have played the activity to its end. */
const completed = (key: string): ScenarioSession => ({
  id: key,
  gameId: 'single-question:q',
  rewardGameId: key.replace('game:', ''),
  title: '',
  createdAt: now,
  endedAt: now,
  cards: [{ id: 'q', prompt: '' }],
  index: 0,
  answers: { q: { me: 'Да', partner: 'Нет' } },
});

/**
 * The default source `Math.random` is read at the call, so the mock above has to be in place
 * before this line.
 */
const deck = prepareRecommendationDeck(pair, undefined, now);
const [first = '', second = '', third = ''] = deck.queue;
/**
 * `third` lies in the queue but hasn't been viewed, so completing it must not count for this deck.
 */
const shown: RecommendationDeck = { ...deck, cursor: 1, viewed: [first, second] };
const update = (fields: Partial<PairState>, at = now) =>
  updateRecommendationDeck({ ...pair, ...fields }, shown, at);

test('nothing changes while nothing happens that matters here', () => {
  expect(new Set(deck.queue).size).toBe(allKeys.length);
  // `toBe` asks for the very same object, not an equal one: an update without effect must not make
  // a new deck.
  expect(update({ notes: [], activityPoints: 5 })).toBe(shown);
  // Seventeen hours after noon it is 5 in the morning, which still belongs to the day before. One
  // hour later, in the next test, a new day has begun.
  expect(update({}, now + 17 * 3_600_000)).toBe(shown);
});

test('a new day, another mood or another catalogue change what lies behind the card that shows', () => {
  const { me } = pair.moods;
  const changes = [
    update({}, now + 18 * 3_600_000),
    update({ moods: { me, partner: null } }),
    withCatalogueUpdate({ version: 1, materials: [{ id: first.slice(5), material: {}, hidden: true }] }, () =>
      update({}),
    ),
  ];
  // Hiding `first` moves the cursor from 1 to 0, so the card is compared by its key and not by its
  // place.
  expect(changes.map(({ queue, cursor }) => queue[cursor])).toEqual([second, second, second]);
  for (const { queue, context } of changes) {
    expect(new Set(queue).size).toBe(queue.length);
    expect(context).not.toBe(shown.context);
    expect(queue.slice(2)).not.toEqual(shown.queue.slice(2));
  }
  expect(changes.map(({ queue }) => queue.includes(first))).toEqual([true, true, false]);
});

test('the next opening begins anew for another mood, unless an answer was begun', () => {
  const other = { ...pair, moods: { ...pair.moods, partner: null } };
  const open = (stored: unknown, at = now) => prepareRecommendationDeck(other, stored, at);
  expect(open(shown)).toMatchObject({ cursor: 0, viewed: [] });
  // An answer begun on a card other than the current one doesn't hold the deck.
  expect(open({ ...shown, begun: first })).toMatchObject({ cursor: 0, viewed: [] });
  const begun = open({ ...shown, begun: second });
  expect(begun.queue[begun.cursor]).toBe(second);
  // Even a begun answer keeps the deck only within the same day.
  expect(open({ ...shown, begun: second }, now + DAY)).toMatchObject({ cursor: 0, viewed: [] });
});

test('a stored deck opens where it was left', () => {
  const open = (stored: unknown) => prepareRecommendationDeck(pair, JSON.parse(JSON.stringify(stored)), now);
  expect(open(shown)).toEqual(shown);
  const untidy = { ...shown, queue: [first, first, 'game:gone', second, third], cursor: 3 };
  // The repeated key and the one missing from the catalogue drop out, and the cursor follows its
  // card `second` from place 3 to 1.
  expect(open(untidy)).toEqual({ ...shown, queue: [first, second, third], cursor: 1 });
  // Place 2 held `game:gone`, so there is no card to follow and the deck opens at its start.
  expect(open({ ...untidy, cursor: 2 }).cursor).toBe(0);

  // Each entry breaks one field that `isDeck` checks, and one is enough to discard the stored
  // deck.
  const broken = [{ cursor: 1.5 }, { queue: [1] }, { viewed: null }, { swapped: 0 }, { startedAt: 'now' }];
  for (const fields of broken) expect(open({ ...shown, ...fields })).toMatchObject({ cursor: 0, viewed: [] });
  expect(open([]).queue).toHaveLength(allKeys.length);
});

test('after two activities from the deck the other need has its turn', () => {
  const one = update({ scenarioSessions: [completed(first), completed(third)] });
  expect(one).toMatchObject({ completed: [`scenario:${first}`], swapped: false });

  const two = update({ scenarioSessions: [completed(first), completed(second)] });
  expect(two).toMatchObject({ swapped: true, cursor: 1, viewed: [first, second] });
  expect(two.queue.slice(0, 2)).toEqual([first, second]);
  // Places 0 and 1 are kept, so place 2 is the first card drawn after the swap. `slice(5)` cuts
  // `game:` off the key to get the id.
  const next = catalogueMaterial(two.queue[2]?.slice(5))?.collectionIds ?? [];
  expect(next.map((id) => catalogueCollection(id)?.recommendationTags?.primary)).toContain('play');

  // What was done before the deck was made doesn't count, and years of it aren't kept with the deck.
  const old = { ...completed(second), createdAt: now - 9 * DAY, endedAt: now - 9 * DAY };
  const before = { ...pair, scenarioSessions: [old, completed(first)] };
  const later = { ...prepareRecommendationDeck(before, undefined, now), viewed: [first, second] };
  // Both cards were viewed and completed, yet neither counts: one receipt is in the baseline, the
  // other is older than the 24 hours that are looked at.
  expect(updateRecommendationDeck(before, later, now)).toBe(later);
  expect(later.baseline).toEqual([`scenario:${first}`]);
});

test('only what both have finished counts as completed', () => {
  const whole = completed('game:a');
  const receipts = (fields: Partial<ScenarioSession>) =>
    completionReceipts({ ...pair, scenarioSessions: [{ ...whole, ...fields }] }).length;
  expect(receipts({})).toBe(1);
  // Each entry spoils one condition. A session without cards needs its own check, since `every` is
  // true for an empty list.
  const open: Partial<ScenarioSession>[] = [
    { endedAt: undefined },
    { cancelledAt: now },
    { cards: [] },
    { answers: { q: { me: 'Да' } } },
    { answers: { q: { me: 'Да', partner: 'Вопрос пропущен.' } } },
    { interaction: 'one-way', organizer: 'partner' },
  ];
  expect(open.map(receipts)).toEqual(open.map(() => 0));
  // A one-way activity needs answers from its organizer alone, and it counts only when that is the
  // active person.
  expect(receipts({ interaction: 'one-way', organizer: 'me', answers: { q: { me: 'Да' } } })).toBe(1);
});

test('what was seen comes after what is new, the longest ago first', () => {
  const seen = (keys: string[]): Partial<PairState> => ({
    moods: {} as PairState['moods'],
    activitySpark: {
      adult: { me: 'blocked', partner: 'ask' },
      recent: { me: keys.map((key) => ({ key, at: now - DAY })), partner: [] },
    },
  });
  const open = (keys: string[]) =>
    prepareRecommendationDeck({ ...pair, ...seen(keys) }, undefined, now).queue;
  const [a = '', b = '', c = '', ...others] = open([]);
  // All the entries have the same time, so their order in the list alone says which was seen
  // longest ago.
  expect(open([c, a, b]).filter((key) => !others.includes(key))).toEqual([c, a, b]);
  expect([a, b, c]).not.toContain(open([c, a, b])[0]);
  expect(open([c, a, b, ...others]).slice(0, 3)).toEqual([c, a, b]);

  // When the rest of a deck is drawn anew, what it has shown stays out.
  const redrawn = update({ ...seen([first, second, ...others]), moods: pair.moods });
  expect(redrawn.queue.slice(0, 2)).toEqual([first, second]);
  // `first` and `second` are both kept and seen, so a queue that took them in again would be
  // longer than its set.
  expect(new Set(redrawn.queue).size).toBe(redrawn.queue.length);
});
