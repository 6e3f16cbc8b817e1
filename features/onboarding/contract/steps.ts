export const onboardingOrder = [
  'welcome',
  'profile',
  'photo',
  'birthday',
  'features',
  'celebration',
  'auth',
  'pair',
  'notifications',
] as const;

export type OnboardingStep = (typeof onboardingOrder)[number];

export const onboardingQuestions = ['profile', 'photo', 'birthday', 'features'] as const;

/** How many steps the progress bar counts. The welcome page is at position 0 and doesn't count. */
export const ONBOARDING_TOTAL = onboardingOrder.length - 1;

/** The progress bar at each step, in percent. It grows quickly at first, and is never quite full. */
const curve = [0, 25, 46, 63, 77, 89, 95, 98, 99];

export function onboardingProgress(step: string): number {
  return onboardingOrder.indexOf(step as OnboardingStep);
}

export function onboardingProgressPercent(position: number, total = ONBOARDING_TOTAL): number {
  if (!Number.isFinite(position) || !Number.isFinite(total) || total <= 0) return 0;
  const x = Math.min(1, Math.max(0, position / total)) * ONBOARDING_TOTAL;
  const lower = Math.floor(x);
  const [from = 0, to = from] = curve.slice(lower);
  return Math.round(from + (to - from) * (x - lower));
}

export function nextOnboardingStep(step: string): OnboardingStep {
  return onboardingOrder[onboardingProgress(step) + 1] ?? 'notifications';
}

/**
 * The step to which the arrow in the header leads back. Undefined for the last step, from which nobody goes back.
 *
 * @param login whether the person wants to sign in, and not to create an account
 */
export function previousOnboardingStep(step: string, login = false): OnboardingStep | undefined {
  if (step === 'notifications') return undefined;
  if (step === 'auth') return login ? 'welcome' : 'celebration';
  if (step === 'pair') return 'celebration';
  return onboardingOrder[onboardingProgress(step) - 1] ?? 'welcome';
}

/** The step at which somebody goes on who left the application at `step`. They may have signed in or out since then. */
export function resumeOnboardingStep(
  step: OnboardingStep,
  signedIn: boolean,
  signupReady: boolean,
): OnboardingStep {
  if (signedIn) return step === 'auth' || step === 'welcome' ? 'profile' : step;
  if (step !== 'pair') return step;
  return signupReady ? 'auth' : 'features';
}
