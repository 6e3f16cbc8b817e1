import { emailValid, newPasswordValid, onboardingPasswordValid } from './credentials';

test.each([
  [' anna@mail.example.com ', true],
  ['an na@example.com', false],
  ['anna@example', false],
  ['anna@example.', false],
  ['anna@.com', false],
  ['anna@work@example.com', false],
])('the address "%s": %s', (text, valid) => {
  expect(emailValid(text)).toBe(valid);
});

test.each([
  ['a       ', true, true],
  ['        ', false, false],
  ['?', true, false],
  ['seven77', true, false],
])('the password "%s": to sign in %s, as a new one %s', (text, known, chosen) => {
  expect([onboardingPasswordValid(text), newPasswordValid(text)]).toEqual([known, chosen]);
});
