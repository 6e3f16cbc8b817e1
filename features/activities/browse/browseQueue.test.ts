/*
 * Checks how the browser's cards are chosen, hidden, ordered and stepped through, against the real
 * catalogue and a made-up pair. Expected lists are mostly derived from the catalogue itself, while
 * a few ids, such as those of the games, are written out and must change along with it.
 */
import { activityInfo } from '@/domain/activities/activityInfo';
import {
  catalogueMaterial,
  catalogueMaterials,
  collectionMaterials,
  guessCollections,
} from '@/domain/catalogue/liveCatalogue';
import { seededRandom } from '@/store/games/seededRandom';
import { pairState } from '@/store/testing/pairState';
import { browseItemAudienceAllowed, isAdultBrowseItem, needsAdultConsent } from './browseAccess';
import { type BrowseItem, itemGameId, materialItem, sectionItems } from './browseItems';
import { browseNavigation } from './browseNavigation';
import { browseQueue, type QueueRequest } from './browseQueue';
import { textActivityTopics, topicItems } from './browseTopics';

const state = pairState();
const choosing = (me: 'allowed' | 'blocked') =>
  pairState({ activitySpark: { ...state.activitySpark, adult: { me, partner: me } } });
const keys = (items: BrowseItem[]) => items.map(({ key }) => key);
/**
 * Each call makes a new source from the same seed, so equal requests are dealt in the same order
 * and two results can be compared.
 */
const dealt = (request: QueueRequest) => keys(browseQueue(state, request, 0, seededRandom('deck')));

test('the card that was asked for comes first, and the others keep their shuffled order', () => {
  const games = dealt({ section: 'games' });
  expect([...games].sort()).toEqual([
    'game:alias',
    'game:draw',
    'game:tic-tac-toe',
    'game:wish-cards-dark-1',
  ]);
  // The other three must keep the order of the first deal. A start key that isn't in the queue, as
  // in the next line, changes nothing.
  expect(dealt({ section: 'games', startKey: games[2] })).toEqual([games[2], games[0], games[1], games[3]]);
  expect(dealt({ section: 'games', startKey: 'game:gone' })).toEqual(games);
});

test('a section deals what belongs to it, and an unknown name deals nothing', () => {
  const listed = keys(collectionMaterials('daily-mood').map(materialItem));
  const collection = dealt({ section: 'collection', collectionId: 'daily-mood' });
  expect(collection).not.toEqual(listed);
  expect(collection.sort()).toEqual(listed.sort());
  // "draw" is the id of a game and not of a collection, so the cards are found through
  // `itemGameId`.
  expect(dealt({ section: 'collection', collectionId: 'draw' })).toEqual(['game:draw']);
  expect(dealt({ section: 'dates' })).toHaveLength(catalogueMaterials.filter(({ date }) => date).length);
  const habits = sectionItems(state, 'questions', 'habits');
  // A card of another kind would put `false` into the set, so this also proves that the section
  // holds only questions, and at least one.
  expect(new Set(habits.map((item) => item.kind === 'question' && item.question.category))).toEqual(
    new Set(['habits']),
  );
  expect(dealt({ section: 'collection', collectionId: 'gone' })).toEqual([]);
  expect(dealt({ section: 'topics', topic: 'nature' })).toEqual([]);
});

test.each(['hot-roles', 'hot-stories'])('%s says nothing twice', (collectionId) => {
  const texts = browseQueue(choosing('allowed'), { section: 'collection', collectionId }).map(
    (item) => catalogueMaterial(itemGameId(item) ?? '')?.prompt,
  );
  // Without a minimum, an empty deck would pass the comparison below.
  expect(texts.length).toBeGreaterThan(20);
  expect(new Set(texts).size).toBe(texts.length);
});

test('adult cards stay closed until they are allowed', () => {
  const closed = (items: BrowseItem[], pair = state) =>
    keys(items.filter((item) => needsAdultConsent(pair, item)));
  const guesses = sectionItems(state, 'guess');
  // The key has two prefixes: "guess:" belongs to the id of the game, and "game:" is the kind of
  // card.
  expect(closed(guesses)).toEqual(
    guessCollections.filter(({ adult }) => adult).map(({ id }) => `game:guess:${id}`),
  );
  expect(closed(sectionItems(state, 'games'))).toEqual(['game:wish-cards-dark-1']);
  expect(closed(guesses, choosing('allowed'))).toEqual([]);

  const own: BrowseItem = {
    kind: 'game',
    key: 'game:own',
    id: 'own',
    info: activityInfo('alias'),
    section: 'scenarios',
  };
  const customGames = [{ id: 'own', title: 'Наша', author: 'Анна', questions: ['Что нового в сексе?'] }];
  // Without a state the questions can't be looked up, so only the tier of the game counts. With
  // one, the text of its question makes it adult.
  expect(isAdultBrowseItem(own)).toBe(false);
  expect(isAdultBrowseItem(own, { customGames } as typeof state)).toBe(true);
});

test('what speaks to men is not dealt to a woman', () => {
  const hidden = sectionItems(state, 'scenarios').filter(
    (item) => !browseItemAudienceAllowed(item, 'female'),
  );
  const audiences = hidden.map((item) => catalogueMaterial(itemGameId(item) ?? '')?.respondentGender);
  // Cards without a gender must not be among the hidden ones, or `undefined` would be in the set.
  expect(new Set(audiences)).toEqual(new Set(['male']));
});

// The letters are the keys of the allowed cards. With "bd" the places are 1 and 3, so index 0
// moves on to 1. With "ab", nothing lies at or after 9, so the last place, 1, is taken. An empty
// string allows no card, while `undefined` allows all four.
test.each([
  [0, 'bd', { position: 1, next: 3 }],
  [2, 'abd', { position: 3, previous: 1 }],
  [9, 'ab', { position: 1, previous: 0 }],
  [1, '', { position: -1 }],
  [1, undefined, { position: 1, previous: 0, next: 2 }],
])('from card %i, with %j allowed, the deck stands at %j', (index, allowed, expected) => {
  const items = [...'abcd'].map((key) => ({ key }));
  // `toEqual` ignores properties that are undefined, so the rows leave out a missing neighbour.
  expect(browseNavigation(items, index, allowed === undefined ? undefined : new Set(allowed))).toEqual(
    expected,
  );
});

test.each([
  ['Кто будет готовить?', ['habits', 'together']],
  ['Дом нашей мечты', ['together', 'plans', 'us']],
  ['Идеальный осенний день', ['leisure']],
  ['Идеальный\nдень', ['us']],
])('%j is about %j', (text, topics) => {
  expect(textActivityTopics(text)).toEqual(topics);
});

test('adult cards have a topic to themselves, which is empty for somebody who turned them off', () => {
  expect(topicItems(state, 'travel').filter((item) => isAdultBrowseItem(item))).toEqual([]);
  expect(topicItems(choosing('blocked'), 'desires')).toEqual([]);
  // With `true` as the third argument the cards are listed even though they are turned off.
  // `browseQueue` asks for topics in this way.
  const kept = topicItems(choosing('blocked'), 'desires', true);
  expect(new Set(kept.map((item) => isAdultBrowseItem(item)))).toEqual(new Set([true]));
});
