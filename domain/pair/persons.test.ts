/*
 * Checks the words that stand in for a missing name, and how one person maps to the other.
 */
import { asWordWithin, displayPersonName, memberName, otherPerson } from './persons';

test('a blank name depends on whose device shows it', () => {
  const state = { activePerson: 'partner', selfName: '', partnerName: ' ' } as const;
  // On the partner's device 'partner' is the default person, so the first call gives «Я».
  expect([memberName(state), memberName(state, 'me')]).toEqual(['Я', 'Партнёр']);
  expect(memberName({ ...state, selfName: ' Аня ' }, 'me')).toBe(' Аня ');
  expect(displayPersonName(undefined, 'Кто-то')).toBe('Кто-то');
});

test('a missing name is a word like any other within a sentence', () => {
  // Lowering needs a small letter or a comma, then a space, before the word, so the one after the
  // colon keeps its capital.
  const text = 'Партнёр, твой ход. Угадай, как ответит Партнёр. Партнёрша, Партнёр и Аня. Победа: Партнёр';
  expect(asWordWithin(text)).toBe(
    'Партнёр, твой ход. Угадай, как ответит партнёр. Партнёрша, партнёр и Аня. Победа: Партнёр',
  );
});

test('everybody but "me" has "me" as the other person', () => {
  expect(['me', 'partner', 'system'].map(otherPerson)).toEqual(['partner', 'me', 'me']);
});
