import { catalogueCollection, catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import type { CustomGame } from '@/domain/records/games';
import { activityInfo, catalogueInfo, creatorActivityInfo, customIsScenario } from './activityInfo';
import { activityCatalog, builtInGames } from './builtInGames';

const game = (fields: Partial<CustomGame> = {}): CustomGame => ({
  id: 'ours',
  title: 'Наша игра',
  author: 'Аня',
  questions: ['Чай или кофе?'],
  ...fields,
});
const listed = (test: (material: IndexedMaterial) => boolean) => {
  const found = catalogueMaterials.find(test);
  if (!found) throw new Error('No such material');
  return found;
};

test('finds materials, built-in games and the games of the pair by their id', () => {
  const material = listed(({ minutes }) => !minutes);
  expect(activityInfo(material.id)).toEqual(catalogueInfo(material));
  expect(activityInfo('truth-or-dare').title).toBe('Правда или действие 18+');
  expect(activityCatalog).toHaveLength(builtInGames.length - 2);
  expect(activityCatalog.some(({ id }) => id === 'truth-or-dare')).toBe(false);
  for (const id of ['ours', 'constructor', '']) {
    expect(activityInfo(id)).toMatchObject({ id, title: 'Ваша авторская игра', minutes: '5 мин' });
  }
  expect(activityInfo('author-morva').title).not.toBe('Ваша авторская игра');
});

test('introduces a material by its collection', () => {
  const question = listed(({ collectionId }) => collectionId === 'fun-twist');
  expect(catalogueInfo(question)).toMatchObject({
    subtitle: catalogueCollection('fun-twist')?.title,
    minutes: '2 мин',
    tier: 'classic',
    icon: 'smile',
    source: 'connection',
  });
  expect(catalogueInfo({ ...question, minutes: 150 }).minutes).toBe('2,5 ч');
  expect(catalogueInfo(listed(({ collectionId }) => collectionId === 'tabu'))).toMatchObject({
    tier: 'spicy',
    source: 'novelty',
  });
});

test('introduces a game of the pair by its kind', () => {
  expect(creatorActivityInfo(game({ kind: 'choices' }))).toMatchObject({
    id: 'ours',
    title: 'Наша игра',
    subtitle: 'Аня · Выбор без подсказки',
    minutes: '2 мин',
    tier: 'classic',
    icon: activityInfo('match').icon,
  });
  const long = game({ kind: 'person', questions: Array(5).fill('Кто из нас?') });
  expect(creatorActivityInfo(long)).toMatchObject({
    minutes: '5 мин',
    practice: activityInfo('question').practice,
  });
  const tiers = [game({ title: 'Про секс' }), game({ tier: 'extreme' }), game({ questionCategory: 'flirt' })];
  expect(tiers.map((each) => creatorActivityInfo(each).tier)).toEqual(['spicy', 'extreme', 'spicy']);
});

test('several questions, challenges or a note on the game itself make it a scenario', () => {
  const two = ['Раз?', 'Два?'];
  expect(
    [
      game(),
      game({ questions: two, catalogKind: 'question' }),
      game({ questions: two }),
      game({ kind: 'challenges' }),
      game({ catalogKind: 'scenario' }),
    ].map(customIsScenario),
  ).toEqual([false, false, true, true, true]);
});
