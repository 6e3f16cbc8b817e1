/*
 * Checks the order of the steps, the percentages of the progress bar and the step at which
 * somebody resumes, including positions and names outside the order.
 */
import {
  nextOnboardingStep,
  onboardingOrder,
  onboardingProgressPercent,
  previousOnboardingStep,
  resumeOnboardingStep,
} from './steps';

test('the bar fills quickly at first, and never quite', () => {
  const whole = onboardingOrder.map((_step, position) => onboardingProgressPercent(position));
  expect(whole).toEqual([0, 25, 46, 63, 77, 89, 95, 98, 99]);
  // 1.5 of 8 lies halfway between 25 and 46, and 35.5 rounds to 36. 4 of 7 is stretched to 4.57 of
  // 8, which gives 84. 9 is cut to 8, and -1 to 0.
  const others = [
    [1.5, 8],
    [4, 7],
    [9, 8],
    [-1, 8],
    [1, 0],
    [Number.NaN, 8],
  ] as const;
  expect(others.map(([position, total]) => onboardingProgressPercent(position, total))).toEqual([
    36, 84, 99, 0, 0, 0,
  ]);
});

test('there is a step before and after every one, but for the last', () => {
  expect(onboardingOrder.map((step) => nextOnboardingStep(step))).toEqual([
    ...onboardingOrder.slice(1),
    'notifications',
  ]);
  // An unknown step has index -1: the next one is at index 0, and the one before falls back to
  // 'welcome'.
  expect([nextOnboardingStep('living'), previousOnboardingStep('living')]).toEqual(['welcome', 'welcome']);
  expect([previousOnboardingStep('auth', true), previousOnboardingStep('auth')]).toEqual([
    'welcome',
    'celebration',
  ]);
  expect([previousOnboardingStep('pair'), previousOnboardingStep('notifications')]).toEqual([
    'celebration',
    undefined,
  ]);
});

test('somebody who comes back goes on where their account allows it', () => {
  expect(resumeOnboardingStep('welcome', true, false)).toBe('profile');
  expect(resumeOnboardingStep('auth', true, true)).toBe('profile');
  expect(resumeOnboardingStep('pair', true, false)).toBe('pair');
  // Pairing comes after the sign-up, so without an account the person returns to 'auth' or to the
  // last question.
  expect(resumeOnboardingStep('pair', false, true)).toBe('auth');
  expect(resumeOnboardingStep('pair', false, false)).toBe('features');
  expect(resumeOnboardingStep('photo', false, false)).toBe('photo');
});
