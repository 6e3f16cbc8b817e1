import { withoutPiles } from '@/domain/language/piles';
import type { AccountProfile } from '@/domain/records/account';
import { Refusal } from './refusal';
import type { Body } from './requestBody';

/** What a person has said about themselves, and how far they have come in setting up. */
export type Profile = Omit<AccountProfile, 'id' | 'pair_scope_version'>;

const empty: Profile = {
  nickname: null,
  gender: null,
  avatar: null,
  birthday: null,
  living: null,
  timezone: 'UTC',
  setup_step: 'profile',
  onboarding_step: 'profile',
  notification_prompted: false,
};

const LONGEST = 500;
/**
 * A pile of accents on a name would cover the partner's screen, so the name is refused. If it were only cut, the phone
 * would find it changed and send it again.
 */
const isText = (value: unknown) =>
  typeof value === 'string' && value.length <= LONGEST && withoutPiles(value) === value;
const isTextOrNull = (value: unknown) => value === null || isText(value);

const accepted: Record<keyof Profile, (value: unknown) => boolean> = {
  nickname: isTextOrNull,
  gender: (value) => value === null || value === 'male' || value === 'female',
  avatar: isTextOrNull,
  birthday: (value) => value === null || (typeof value === 'string' && /^\d{4}-\d\d-\d\d$/.test(value)),
  living: isTextOrNull,
  timezone: isText,
  setup_step: isText,
  onboarding_step: isText,
  notification_prompted: (value) => typeof value === 'boolean',
};

export const readProfile = (content: string): Profile => ({ ...empty, ...JSON.parse(content) });

/**
 * The profile with what a request brings. Values are kept exactly as they come: the phone compares them with
 * its own, and sends again what differs.
 */
export function changeProfile(profile: Profile, body: Body): Profile {
  const changes = Object.entries(accepted).filter(([field]) => body[field] !== undefined);
  if (changes.some(([field, accepts]) => !accepts(body[field]))) throw new Refusal('INVALID_REQUEST');
  const changed = { ...profile, ...Object.fromEntries(changes.map(([field]) => [field, body[field]])) };
  // A phone that was set up long ago may still send an earlier step.
  return profile.setup_step === 'done' ? { ...changed, setup_step: 'done' } : changed;
}

/** Whether the partner gets to see a difference. */
export function looksDifferent(before: Profile, after: Profile): boolean {
  return (['nickname', 'gender', 'avatar', 'birthday'] as const).some(
    (field) => before[field] !== after[field],
  );
}
