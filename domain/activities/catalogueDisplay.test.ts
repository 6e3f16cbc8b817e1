import { catalogueCollections, collectionMaterials } from '@/domain/catalogue/liveCatalogue';
import type { CustomGame } from '@/domain/records/games';
import {
  activityDuration,
  authoredCategory,
  authoredIsAdult,
  collectionSummary,
  dateGuide,
  materialAudienceAllows,
  materialCountLabel,
} from './catalogueDisplay';

test.each<[number[], string]>([
  [[90], '90 мин'],
  [[119], '119 мин'],
  [[120], '2 ч'],
  [[123], '2,1 ч'],
  [[150], '2,5 ч'],
  [[2880], '2 дн.'],
  [[20, 40], '20–40 мин'],
  [[100, 200], '100–200 мин'],
  [[1440, 2160], '1–1,5 дн.'],
  [[60, 2880], '60 мин – 2 дн.'],
])('%p minutes read "%s"', (minutes, text) => {
  expect(activityDuration(...(minutes as [number, number?]))).toBe(text);
});

test('counts materials in Russian', () => {
  expect([0, 1, 3, 5, 11, 12, 21, 112].map(materialCountLabel)).toEqual([
    '0 материалов',
    '1 материал',
    '3 материала',
    '5 материалов',
    '11 материалов',
    '12 материалов',
    '21 материал',
    '112 материалов',
  ]);
});

test('sums up a collection, with a duration for dates only', () => {
  const talks = catalogueCollections.find(({ cover }) => !cover.photo)?.id ?? '';
  expect(collectionSummary(talks)).toEqual({ count: collectionMaterials(talks).length });
  expect(collectionSummary('dates-nature')).toEqual({
    count: collectionMaterials('dates-nature').length,
    duration: expect.stringMatching(/^\d.*(мин|ч|дн\.)$/),
    formatLabel: 'На природе',
  });
  expect(collectionSummary('nowhere')).toEqual({ count: 0 });
  // Some steps of this collection share their text, and its deck has one card for each text.
  expect(collectionSummary('hot-roles').count).toBeLessThan(collectionMaterials('hot-roles').length);
});

test('turns the steps of a date into a list to read and a text to hear', () => {
  expect(dateGuide({ title: 'Пикник', prompt: 'Взять плед → Найти тень →' })).toEqual({
    title: 'Пикник',
    description: '1. Взять плед\n\n2. Найти тень',
    narration: 'Пикник. Взять плед .  Найти тень . ',
  });
  expect(dateGuide({ title: 'Кино', prompt: ' Выбрать фильм' }).description).toBe(' Выбрать фильм');
});

test('a question for men is for nobody else', () => {
  const forMen = { respondentGender: 'male' as const };
  expect([undefined, 'female', 'male'].map((gender) => materialAudienceAllows(forMen, gender))).toEqual([
    false,
    false,
    true,
  ]);
  expect(materialAudienceAllows({}, undefined) && materialAudienceAllows(null, 'female')).toBe(true);
});

test.each<[string, Partial<CustomGame>, string, boolean]>([
  ['a stem of an adult category', { questions: ['Прогулка или СЕКС?'] }, 'hot', true],
  ['a daring tier', { tier: 'spicy' }, 'hot', true],
  ['a question about flirting', { questionCategory: 'flirt' }, 'hot', true],
  ['the stem of the higher priority', { description: 'Правила прогулки', tier: 'classic' }, 'rules', false],
  ['nothing', {}, 'attention', false],
])('places a game of the pair by %s', (_reason, fields, category, adult) => {
  const game = { title: 'Наша игра', questions: ['Что?'], ...fields };
  expect([authoredCategory(game), authoredIsAdult(game)]).toEqual([category, adult]);
});
