import type { Person } from '@/domain/base/common';

/**
 * The balance at its last change, from which the mascot's mood is worked out. Points fade away within five days after
 * that change, and rubies don't.
 */
export type Heart = {
  /** The balance at the time `at`. Unlike `activityPoints`, it isn't rounded. */
  basis: number;
  at: number;
  /** The time up to which the balance has already been lowered by what has faded. */
  seenAt: number;
};

/** One change of the common balance. */
export type PointHistoryEntry = {
  id: string;
  person: Person;
  amount: number;
  /** As shown in the history. */
  label: string;
  source: 'shared' | 'game' | 'message';
  createdAt: number;
};

/**
 * What has been paid already, and other counters of the pair. Every reward has an idempotency key here, which is
 * set with the payment, so that replaying an action pays nothing twice. `store/rewards/pastRewards.ts` removes the key
 * once nothing can ask for the reward again.
 */
export type RewardCounts = Record<string, number>;

/** Each kind of session is paid once a day. */
export type RubySessionType = 'practice' | 'activity' | 'date' | 'game' | 'scenario';

export type AwardedPoints = Record<Person, number>;
