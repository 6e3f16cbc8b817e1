/*
 * Checks which questions reach the pool, in what shape and category, and how counts, labels and
 * draft keys come out. Questions from the pair's own games are told apart by their id prefix, and
 * added catalogue materials by their ids, because the pool also holds the rest of the catalogue.
 */
import { withCatalogueUpdate } from '@/domain/catalogue/liveCatalogue';
import type { CatalogueMaterial } from '@/domain/catalogue/types';
import type { CustomGame } from '@/domain/records/games';
import {
  catalogueQuestion,
  questionCountLabel,
  questionCounts,
  questionDraftKey,
  questionPool,
} from './questionPool';

const game = (fields: Partial<CustomGame>): CustomGame => ({
  id: 'own',
  title: 'Наша игра',
  author: 'Аня',
  questions: [],
  ...fields,
});

/**
 * Question ids are built from the game's id, so the prefix 'own' keeps just the questions of these
 * games.
 */
const ownQuestions = (...customGames: CustomGame[]) =>
  questionPool({ customGames }).filter(({ id }) => id.startsWith('own'));

test('questions that the pair wrote itself', () => {
  // The first part before a bar is the prompt, and the spaces around each part are trimmed. A line
  // without bars stays a question with empty options.
  const choices = game({ kind: 'choices', questions: ['С чего начать? | Чай | Кофе ', 'Без вариантов'] });
  expect(ownQuestions(choices)).toMatchObject([
    { id: 'own:0', prompt: 'С чего начать?', options: ['Чай', 'Кофе'], category: 'habits' },
    { id: 'own:1', prompt: 'Без вариантов', options: [] },
  ]);
  expect(ownQuestions(game({ kind: 'person', questions: ['Кто храпит?'] }))[0]).toMatchObject({
    options: ['me', 'partner'],
    answerFormat: 'person',
  });
  // A text that itself reads as flirt keeps that category; the other question takes 'sex' from its
  // game.
  const adult = game({ questionCategory: 'sex', questions: ['Что тут смешного?', 'Где поцелуй?'] });
  expect(ownQuestions(adult).map(({ category }) => category)).toEqual(['sex', 'flirt']);
  const skipped = [{ kind: 'challenges' }, { catalogKind: 'scenario' }] as const;
  expect(ownQuestions(...skipped.map((fields) => game({ ...fields, questions: ['Да?'] })))).toEqual([]);
});

test('the catalogue gives its single questions, each once and to those it is meant for', () => {
  // The prompt defaults to the id, so materials differ in text unless a case overrides it.
  const add = (id: string, material: Partial<CatalogueMaterial>) => ({
    id,
    collection_id: 'daily-mood',
    material: { prompt: id, format: 'text' as const, adult: false, ...material },
  });
  const update = {
    version: 1,
    materials: [
      add('one', {}),
      add('twin', { prompt: 'one' }),
      add('variant', { prompt: 'one', options: ['Да', 'Нет'] }),
      add('his', { respondentGender: 'male' }),
      { ...add('hidden', {}), hidden: true },
      add('date', { date: true }),
      add('steps', { format: 'scenario', cards: [{ id: 'steps-step', prompt: 'Шаг' }] }),
    ],
  };
  // The pool is built inside the update, where the added materials exist; filtering by id can
  // happen afterwards.
  const found = (gender?: string) =>
    withCatalogueUpdate(update, () => questionPool({ customGames: [], gender }).map(({ id }) => id)).filter(
      (id) => update.materials.some((material) => material.id === id),
    );
  // The twin repeats both text and options of 'one' and is dropped, while the variant differs in
  // its options and stays.
  expect(found()).toEqual(['one', 'variant']);
  expect(found('male')).toEqual(['one', 'variant', 'his']);
  const single = ['one', 'hidden', 'date', 'steps', 'none'].filter((id) =>
    withCatalogueUpdate(update, () => catalogueQuestion(id)),
  );
  // A hidden material is left out of the pool but can still be looked up by id.
  expect(single).toEqual(['one', 'hidden']);
});

test('counts name every category, and drafts every wording', () => {
  expect(Object.keys(questionCounts({ customGames: [] }))).toHaveLength(8);
  expect([1, 4, 12].map(questionCountLabel)).toEqual(['1 вопрос', '4 вопроса', '12 вопросов']);
  // Absent options are written as an empty list.
  expect(questionDraftKey({ id: 'a', prompt: 'Да?' })).toBe('["a","Да?",[]]');
});
