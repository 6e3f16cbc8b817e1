import { invitationAlphabet, invitationCode, validInvitationCode } from './invitationCode';

test.each([
  [' ab2·c-d 3 ', 'AB2CD3'],
  ['https://example.com/?code=ab2-cd3', 'AB2CD3'],
  ['brenta://join?code=AB2CD3&from=1', 'AB2CD3'],
  ['https://example.com/', ''],
  ['Аня приглашает тебя в «Kerno». https://example.com/?code=6P2CTL\nКод: 6P2CTL', '6P2CTL'],
  ['Код приглашения: 6P2CTL', '6P2CTL'],
  // From a Russian keyboard.
  ['АК23ст', 'AK23CT'],
  ['://', ''],
])('the code in "%s" is "%s"', (input, code) => {
  expect(invitationCode(input)).toBe(code);
});

test('only codes of the alphabet and the twelve digits of earlier ones are valid', () => {
  const wellFormed = [...invitationAlphabet].map((character) => character.repeat(6));
  for (const code of [...wellFormed, '0123456789AB']) expect(validInvitationCode(code)).toBe(true);
  const others = ['', 'ab2cd3', 'AB2CD', 'AB2CD34', 'AB0CD3', 'AB1CD3', 'ABICD3', 'ABOCD3', '0123456789AG'];
  for (const code of [...others, 'AB2CD3\n']) expect(validInvitationCode(code)).toBe(false);
});
