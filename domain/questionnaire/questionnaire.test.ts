/*
 * Takes answers from raw input through checking, storage, display and unfinished drafts. An answer
 * is checked against the options of the question at its index, so the entries of `full` are valid
 * only in this order. Storing sorts choices and trims text, while a draft gives back its answers
 * as they were typed, unless a saved one has to replace them.
 */
import type { MyNuancesAnswer } from '@/domain/records/preferences';
import {
  cleanMyNuancesAnswers,
  emptyMyNuancesAnswers,
  isMyNuancesSession,
  myNuancesAnswerText,
  myNuancesOptionLabel,
  myNuancesOptions,
  readMyNuancesDraft,
  restoreMyNuances,
  validMyNuancesAnswer,
} from './questionnaire';

const answer = (text: string, ...choices: string[]) => ({ choices, text });
/**
 * 'hugs' stands before 'listening' here, though the question offers them the other way round.
 * 'pressure' is a retired option that still counts for an answer containing it.
 */
const full = [answer('', 'hugs', 'listening'), answer(' Тишина ', 'pressure'), answer('', 'play')];

test('stored answers stand in the order of the options', () => {
  expect(cleanMyNuancesAnswers(full)).toEqual([
    answer('', 'listening', 'hugs'),
    answer('Тишина', 'pressure'),
    answer('', 'play'),
  ]);
  // Splitting this text at commas and line breaks leaves only blanks, so the question counts as
  // open although its text isn't empty.
  const open = [answer(' ,\n, '), ...full.slice(1)];
  expect([open, full.slice(1), null, 'abc'].map(cleanMyNuancesAnswers)).toEqual([null, null, null, null]);
});

test.each<[string, unknown, boolean]>([
  ['a text as long as allowed', answer('я'.repeat(3000)), true],
  ['a longer one', answer('я'.repeat(3001)), false],
  ['an option chosen twice', answer('', 'hugs', 'hugs'), false],
  ['an option of another question', answer('', 'advice'), false],
  ['a word that every object knows', answer('', 'constructor'), false],
  ['choices that are no list', { choices: 'hugs', text: '' }, false],
  ['nothing', undefined, false],
])('%s', (_, given, valid) => {
  // Index 0 decides what is known: 'hugs' is an option there, while 'advice' belongs to question
  // 1.
  expect(validMyNuancesAnswer(given, 0)).toBe(valid);
});

test('a retired option is offered to those who have chosen it, after the others', () => {
  const offered = (...choices: string[]) => myNuancesOptions(1, choices).map(({ id }) => id);
  expect(offered()).not.toContain('pressure');
  expect(offered('pressure').at(-1)).toBe('pressure');
});

test('an own answer that repeats an option is shown once, as the option', () => {
  // Labels come first, in option order, and the first spelling of a repeated part wins:
  // «выслушаешь» gives way to the label, «чай» to «Чай».
  expect(myNuancesAnswerText(answer('выслушаешь, Чай,\nчай', 'space', 'listening'), 0, 'female')).toBe(
    'Выслушаешь · Дашь побыть одной · Чай',
  );
  const space = myNuancesOptions(0).find(({ id }) => id === 'space');
  expect(space && myNuancesOptionLabel(space)).toBe('Дашь побыть в одиночестве');
});

test('a draft opens where it was left, but never past an open question', () => {
  const opens = (index: unknown, answers: unknown = full) =>
    readMyNuancesDraft(JSON.stringify({ index, answers })).index;
  // With all three answered the last index is 2, so 7 is cut to 2 and -1 raised to 0. A fraction
  // or a string isn't an integer and gives 0.
  expect([2, 7, -1, 2.5, '1'].map((index) => opens(index))).toEqual([2, 2, 0, 0, 0]);
  expect(opens(2, [full[0], answer(' , '), full[2]])).toBe(1);

  const saved = { index: 0, answers: full };
  for (const broken of [undefined, '{', '[]', '{"answers":[]}']) {
    expect(readMyNuancesDraft(broken, { answers: full })).toEqual(saved);
  }
  expect(readMyNuancesDraft(null).answers).toEqual(emptyMyNuancesAnswers());
});

test('a draft loses only the answers that were taken back or saved anew since it was begun', () => {
  const [none, tea, rain] = ['', 'чай', 'дождь'].map((text) => answer(text));
  const [support, avoid, together] = full;
  const read = (saved: unknown[], begun: object) =>
    readMyNuancesDraft(JSON.stringify({ answers: [tea, avoid, together], ...begun }), {
      answers: saved as MyNuancesAnswer[],
    }).answers;
  const before = full;
  expect(read(full, { before })).toEqual([tea, avoid, together]);
  // The last answer was emptied since `before`, so the saved blank replaces the draft's. The first
  // is unchanged there, so the draft keeps its tea.
  expect(read([support, avoid, none], { before })).toEqual([tea, avoid, none]);
  expect(read([none, rain, together], { before })).toEqual([none, rain, together]);
  // What was written in place of an answer that was taken back stays when another one goes.
  expect(read([support, none, none], { before: [support, avoid, none] })).toEqual([tea, none, together]);
  // Earlier versions noted a revision in place of the answers.
  expect(read(full, { since: 'r' })).toEqual([tea, avoid, together]);
});

test('only whole questionnaires are restored', () => {
  const me = { version: 1, revision: 'r', answers: full, updatedAt: 5 };
  const restored = { me: { ...me, answers: cleanMyNuancesAnswers(full) } };
  // A revision may have 120 characters, so one of 121 drops the partner's entry without harming
  // the other. The key `other` is no person and is never read.
  expect(restoreMyNuances({ me, partner: { ...me, revision: 'r'.repeat(121) }, other: me })).toEqual(
    restored,
  );
  expect(restoreMyNuances({ me, partner: { ...me, updatedAt: '5' } })).toEqual(restored);
  expect(restoreMyNuances([me])).toEqual({});
});

test('a session of the questionnaire is known by its whole id', () => {
  const ids = ['my-nuances:avoid', 'my-nuances', 'my-nuances:avoid:avoid', 7];
  expect(ids.map(isMyNuancesSession)).toEqual([true, false, false, false]);
});
