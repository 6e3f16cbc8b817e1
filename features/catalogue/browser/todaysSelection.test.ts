import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import { recommendationTags } from '@/domain/moods/moodVocabulary';
import { materialInterestSignals } from '@/domain/recommendation/interestProfiles';
import { questionDraftKey } from '@/domain/recommendation/questionPool';
import { seededDraws } from '@/domain/recommendation/randomDraws';
import {
  type RecommendationDeck,
  updateRecommendationDeck,
} from '@/domain/recommendation/recommendationDeck';
import { recommendationPriorities } from '@/domain/recommendation/recommendationOrder';
import type { MoodRecord } from '@/domain/records/moods';
import type { PairState } from '@/domain/records/pairState';
import { isAdultBrowseItem } from '@/features/activities/browse/browseAccess';
import { type BrowseItem, itemGameId } from '@/features/activities/browse/browseItems';
import { recordSparkView } from '@/store/favourites';
import { pairState } from '@/store/testing/pairState';
import { allowedKeys } from './allowedKeys';
import { dealCards, movedTo, withRecommendation, withViewed } from './dealing';

const WEEK = 7 * 24 * 60 * 60 * 1000;
/** Five or six a day, dealt once a week to keep the test short. All without 18+ are seen after 21 weeks. */
const CARDS = 40;

type Moods = (week: number) => [Partial<MoodRecord>?, Partial<MoodRecord>?];

const need = (week: number) => recommendationTags[week % recommendationTags.length];
const request = { section: 'spark' };

beforeEach(() => {
  jest.useFakeTimers({ now: Date.UTC(2026, 0, 1, 12) });
  jest.spyOn(Math, 'random').mockImplementation(seededDraws('year'));
});
afterEach(() => {
  jest.useRealTimers();
  jest.restoreAllMocks();
});

/** What this person is shown in each week of a year. */
function year(adult: PairState['activitySpark']['adult'], moods: Moods, gender: string | null) {
  let state = pairState({ activitySpark: { adult, recent: { me: [], partner: [] } } });
  return Array.from({ length: 52 }, (_, week) => {
    jest.setSystemTime(Date.now() + WEEK);
    const now = Date.now();
    const [me = null, partner = null] = moods(week).map(
      (mood) => mood && ({ ...mood, at: now } as MoodRecord),
    );
    state = { ...state, moods: { me, partner } };
    const { queue } = dealCards(state, request);
    const allowed = allowedKeys(state, request, queue, gender);
    const cards = queue.filter(({ key }) => allowed.has(key)).slice(0, CARDS);
    for (const { key } of cards) state = recordSparkView(state, 'me', key, now);
    return { cards, needs: recommendationPriorities(state, now) };
  });
}

const grownUps = { me: 'allowed', partner: 'allowed' } as const;
const refused = { me: 'blocked', partner: 'allowed' } as const;
const unknownAge = { me: 'ask', partner: 'ask' } as const;

test.each<[string, PairState['activitySpark']['adult'], Moods, string | null]>([
  ['nobody says how they feel', grownUps, () => [], null],
  ['nobody says how they feel or how old they are', unknownAge, () => [], null],
  ['a woman without 18+', refused, (week) => [{ value: 'Норм', need: need(week) }], 'female'],
  ['a man without 18+', refused, (week) => [undefined, { value: 'На подъёме', need: need(week) }], 'male'],
  ['low days', grownUps, (week) => [{ value: 'Грустно', need: need(week) }, { value: 'На нуле' }], 'male'],
  ['wants to be alone', grownUps, () => [{ value: 'Грустно', need: 'space' }], null],
])('a year of selections, when %s', (_, adult, moods, gender) => {
  const seen = new Map<string, number>();
  const answers = ({ needs, cards }: ReturnType<typeof year>[number]) =>
    cards.filter((card) => !needs || directionsOf(card).includes(needs.primary)).length;
  const weeks = year(adult, moods, gender);
  expect(weeks.map(({ cards }) => cards.length)).toEqual(weeks.map(() => CARDS));
  expect(weeks.flatMap(({ cards }) => cards.filter((card) => isAdultBrowseItem(card)))).toEqual([]);
  // For somebody low there are 25 that are new and light.
  expect(Math.min(...weeks.map(answers))).toBeGreaterThanOrEqual(25);

  weeks.forEach(({ cards, needs }, week) => {
    for (const { key } of cards) {
      // What answers a need comes back for it: there may be few that are light enough.
      expect(week - (seen.get(key) ?? -52)).toBeGreaterThan(needs ? 1 : 10);
      seen.set(key, week);
    }
  });
});

const directionsOf = (card: BrowseItem) => {
  const material = catalogueMaterial(itemGameId(card) ?? '');
  return material ? materialInterestSignals(material).directions : [];
};

test('two who both want it find 18+ all year, and nobody who has refused it', () => {
  const moods: Moods = () => [{ value: 'Хочу секса', need: 'flirt' }, { value: 'Хочу секса' }];
  const adults = (adult: PairState['activitySpark']['adult']) =>
    year(adult, moods, null).map(({ cards }) => cards.filter((card) => isAdultBrowseItem(card)).length);
  expect(Math.min(...adults(grownUps))).toBeGreaterThan(CARDS / 4);
  expect(Math.max(...adults(refused))).toBe(0);
});

test('a half-typed answer comes first on the next day, and next when the partner feels otherwise', () => {
  const [, first = '', other = ''] = dealCards(pairState(), request)
    .queue.slice(-3)
    .map(({ key }) => key);
  const drafts = [first, other].map((key) => questionDraftKey({ id: key.replace('game:', ''), prompt: '' }));
  const kept = new Map([['begun-answers', JSON.stringify(drafts)]]);
  const device = { get: (name: string) => kept.get(name) ?? null };
  const deal = dealCards(pairState(), request, device);
  const [shown = '', next] = deal.queue.map(({ key }) => key);
  expect([shown, next].sort()).toEqual([first, other].sort());

  const moods = { me: null, partner: { value: 'Норм', need: 'play', at: Date.now() } as MoodRecord };
  const state = pairState({ moods });
  // She has gone back from the one on which she was writing.
  const wrote = withViewed(movedTo(withViewed(deal, shown), 0, 1), next ?? '');
  const { recommendation } = movedTo(wrote, 1, 0);
  const changed = recommendation && updateRecommendationDeck(state, recommendation);
  expect(changed?.queue[1]).not.toBe(next);
  const { queue } = withRecommendation(state, deal, changed as RecommendationDeck, device);
  expect(queue.slice(0, 2).map(({ key }) => key)).toEqual([shown, next]);
});
