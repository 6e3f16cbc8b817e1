/*
 * Checks what survives when a stored draft is read back, what the draft store keeps after
 * overlapping writes, and the helpers for addresses and ids. The reading tests lay changes over
 * one valid draft and send it through JSON, as real storage would. The store test reads its result
 * back with the same parser.
 */
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { ONBOARDING_DRAFT_KEY, onboardingDraftStore } from './draftWriter';
import {
  matchesLogin,
  type OnboardingDraft,
  onboardingDraftFrom,
  onboardingOperationId,
} from './onboardingDraft';

const draft = { version: 1, step: 'photo', name: 'Анна' };
const read = (changes: object) => onboardingDraftFrom(JSON.stringify({ ...draft, ...changes }));

// "constructor" is inherited by every plain object, so a lookup of retired steps without
// `Object.hasOwn` would find a function and accept the step.
test.each([
  ['an unknown version', { version: 2 }],
  ['no such step', { step: 'constructor' }],
  ['a name that is none', { name: 5 }],
])('a draft is of no use with %s', (_what, changes) => {
  expect(read(changes)).toBeUndefined();
  expect([onboardingDraftFrom('{'), onboardingDraftFrom(null)]).toEqual([undefined, undefined]);
});

test('drafts of earlier versions go on where their pages are today', () => {
  const steps = ['gender', 'living', 'statistics'].map((step) => read({ step })?.step);
  expect(steps).toEqual(['profile', 'features', 'celebration']);
  expect([read({ authPage: 'sent' })?.authPage, read({})?.authPage]).toEqual(['recovery', 'choice']);
});

test('what is broken in a draft is left out, and the rest kept', () => {
  // `toEqual` ignores keys that are undefined, so dropped fields match absent ones. The text
  // 'true' is not the boolean, hence `login: false`.
  expect(read({ avatar: 5, gender: 'x', birthday: 5, photoDraft: {}, login: 'true' })).toEqual(
    read({ login: false }),
  );
  expect(read({ avatar: null, pairCode: '0123456789AB' })).toMatchObject({
    avatar: null,
    pairCode: '0123456789AB',
  });
  // "ABCDE" has five characters and a pair's code needs six, so only the code goes.
  expect(read({ pair: { status: 'waiting', code: 'ABCDE', createdAt: 5 } })?.pair).toEqual({
    status: 'waiting',
    createdAt: 5,
  });
  expect(read({ pair: { status: 'married', partnerName: 'Борис' } })?.pair).toEqual({ status: 'solo' });
});

test('the newest draft stays in the store, and none where there is no usable one', async () => {
  const storage = memoryStorage();
  const store = onboardingDraftStore(storage);
  const stored = async () => onboardingDraftFrom(await storage.getItem(ONBOARDING_DRAFT_KEY))?.name;
  const named = (name: unknown) => ({ ...read({}), name }) as OnboardingDraft;
  // The writes overlap on purpose: the last one called must win.
  await Promise.all([store.write(named('Анна')), store.write(), store.write(named('Аня'))]);
  expect(await stored()).toBe('Аня');
  await store.write(named(5));
  expect(await stored()).toBeUndefined();
});

test('an address is compared as people type it, and none fits nobody', () => {
  expect(matchesLogin(' Anna@Example.com ', 'anna@example.com')).toBe(true);
  // A blank address trims to '', and two missing ones are equal, so equality alone would match
  // both pairs.
  expect([matchesLogin(' ', ' '), matchesLogin(undefined, undefined)]).toEqual([false, false]);
});

test('every operation gets an id of its own', () => {
  const ids = Array.from({ length: 100 }, onboardingOperationId);
  expect(new Set(ids).size).toBe(100);
  // The fourth group starts with 8 to b: a random 7 gives 8 + 7 % 4 = 11, "b".
  for (const id of ids)
    expect(id).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);
});
