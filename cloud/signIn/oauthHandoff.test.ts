import { accountSnapshot } from '@/cloud/testing/accountSnapshot';
import { deviceTime } from '@/domain/base/clocks';
import {
  canAdoptOAuthDraft,
  canAdoptSignupDraft,
  hasOnboardingAnswers,
  type OAuthHandoff,
  oauthHandoffFrom,
} from './oauthHandoff';

const MINUTE = 60_000;
const now = 1_800_000_000_000;
const handoff: OAuthHandoff = {
  version: 1,
  provider: 'google',
  intent: 'signup',
  startedAt: deviceTime(now),
};

test.each<[string, object, boolean]>([
  ['29 minutes old', { startedAt: now - 29 * MINUTE }, true],
  ['31 minutes old', { startedAt: now - 31 * MINUTE }, false],
  ['from a clock that was put back a little', { startedAt: now + MINUTE }, true],
  ['from the future', { startedAt: now + 2 * MINUTE }, false],
  ['of another version', { version: 2 }, false],
  ['of an unknown provider', { provider: 'apple' }, false],
  ['without a time', { startedAt: null }, false],
])('a record that is %s counts: %s', (_what, changes, counts) => {
  const text = JSON.stringify({ ...handoff, ...changes, more: 1 });
  expect(oauthHandoffFrom(text, deviceTime(now))).toEqual(counts ? { ...handoff, ...changes } : undefined);
});

test('a text that is no record counts for nothing', () => {
  for (const text of ['', '{', 'null', '[]', null, undefined]) expect(oauthHandoffFrom(text)).toBeUndefined();
});

const { profile } = accountSnapshot();
const untouched = { ...profile, nickname: null, gender: null, setup_step: 'profile' };
const draft = { name: 'Аня', signupReady: true };

test('answers from before the sign-up fill only an untouched account', () => {
  expect(canAdoptSignupDraft(untouched, false, { name: ' ' })).toBe(true);
  expect(canAdoptSignupDraft(untouched, true)).toBe(false);
  expect(canAdoptSignupDraft({ ...untouched, setup_step: 'pair' }, false)).toBe(false);
  expect(canAdoptSignupDraft({ ...untouched, birthday: '1990-01-01' }, false)).toBe(false);
  expect(canAdoptSignupDraft(untouched, false, draft)).toBe(false);
  expect([hasOnboardingAnswers(null), hasOnboardingAnswers({ gender: 'male' })]).toEqual([false, true]);
});

test('after Google they do so only when the person had left to sign up with them', () => {
  const adopts = (record: OAuthHandoff | undefined, providers: string[], answers: object) =>
    canAdoptOAuthDraft(record, true, providers, untouched, false, answers);
  expect(adopts(handoff, ['email', 'google'], draft)).toBe(true);
  expect(adopts(undefined, ['google'], draft)).toBe(false);
  expect(adopts({ ...handoff, intent: 'login' }, ['google'], draft)).toBe(false);
  expect(adopts(handoff, ['email'], draft)).toBe(false);
  expect(adopts(handoff, ['google'], { ...draft, login: true })).toBe(false);
  expect(adopts(handoff, ['google'], { ...draft, name: ' ' })).toBe(false);
});
