/*
 * Sends save and create actions to the reducer for the pair's own words and questions, and
 * compares the state that comes back. A refused action returns the very state that went in, so
 * refusals are checked with `toBe`, while accepted ones are compared by content. The state `pair`
 * is shared by the tests, which works because the reducer builds a new state and leaves the old
 * one as it was.
 */
import type { CustomGame } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import { pairState } from '@/store/testing/pairState';
import { aliasWordLabel } from './ownAliasWords';
import { reduceOwnGames } from './ownGames';

const pair = pairState();
const saveWords = (words: unknown) =>
  reduceOwnGames(pair, { type: 'ALIAS_WORDS_SAVE', words: words as string[] });

test('own words are saved as they were written, or not at all', () => {
  expect(saveWords([' Наш кот ', 'дача']).aliasWords).toEqual([' Наш кот ', 'дача']);
  // One word more than may be saved: all 51 are refused below, while `slice(1)` leaves exactly 50,
  // which pass.
  const numbered = Array.from({ length: 51 }, (_, index) => `слово ${index}`);
  expect(saveWords(numbered.slice(1)).aliasWords).toHaveLength(50);
  // Each entry breaks one rule: 51 words, a word of 81 characters, a blank one, two that are equal
  // once trimmed and lowercased, an entry that isn't text, and two values that aren't lists.
  for (const words of [numbered, ['а'.repeat(81)], [' '], ['Ёлка', ' ёлка'], [1], 'дача', undefined]) {
    expect(saveWords(words)).toBe(pair);
  }
  expect(['«ёлка»', '5 минут', 'iPod', '100'].map(aliasWordLabel)).toEqual([
    '«Ёлка»',
    '5 Минут',
    'IPod',
    '100',
  ]);
});

test('both write words at the same moment, and none is lost', () => {
  const before = ['Сочи', 'дача', 'кот'];
  const save = (state: PairState, ...words: string[]) =>
    reduceOwnGames(state, { type: 'ALIAS_WORDS_SAVE', words, before });
  const pair = pairState({ aliasWords: before });
  const hers = save(pair, 'Сочи', 'кот', 'плед');
  expect(hers.aliasWords).toEqual(['Сочи', 'кот', 'плед']);
  // His list lacks "Сочи", so that goes. "дача" was in `before` but she has removed it, so his
  // copy of it goes too. "Плед" and her "плед" share one key, and his spelling stays because his
  // words come first.
  expect(save(hers, 'дача', 'кот', 'Плед', 'гараж').aliasWords).toEqual(['кот', 'Плед', 'гараж']);

  // Each saves 43 words, within the limit for one person. Together they make 83, which only fits
  // because a merged list may have up to 100.
  const many = (name: string) => [...before, ...Array.from({ length: 40 }, (_, index) => `${name} ${index}`)];
  const both = save(save(pair, ...many('её')), ...many('его'));
  expect(new Set(both.aliasWords)).toEqual(new Set([...many('её'), ...many('его')]));
});

test('a new game of the pair asks one question', () => {
  const game: CustomGame = {
    id: 'own',
    title: 'Наше',
    author: 'Оля',
    kind: 'choices',
    catalogKind: 'question',
    questions: ['Чай? | Да | Нет'],
  };
  const create = (state: PairState, fields?: object) =>
    reduceOwnGames(state, { type: 'GAME_CREATE', game: { ...game, ...fields } });
  const created = create(pair);
  expect(created.customGames).toEqual([{ ...game, owner: pair.activePerson }]);
  // Sent once more, or under an id that is taken.
  expect(create(created, { title: 'Новее' })).toBe(created);
  const refused = [
    { kind: 'challenges' },
    { kind: undefined },
    { catalogKind: 'scenario' },
    { questions: ['1', '2'] },
    { questions: [] },
    { questions: 'Чай?' },
    { id: undefined },
    { id: '' },
  ];
  for (const fields of refused) expect(create(pair, fields)).toBe(pair);
});
