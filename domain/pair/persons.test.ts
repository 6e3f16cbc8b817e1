import { displayPersonName, memberName, otherPerson } from './persons';

test('a blank name depends on whose device shows it', () => {
  const state = { activePerson: 'partner', selfName: '', partnerName: ' ' } as const;
  expect([memberName(state), memberName(state, 'me')]).toEqual(['Я', 'Партнёр']);
  expect(memberName({ ...state, selfName: ' Аня ' }, 'me')).toBe(' Аня ');
  expect(displayPersonName(undefined, 'Кто-то')).toBe('Кто-то');
});

test('everybody but "me" has "me" as the other person', () => {
  expect(['me', 'partner', 'system'].map(otherPerson)).toEqual(['partner', 'me', 'me']);
});
