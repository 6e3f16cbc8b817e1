import { serverNow } from '@/domain/base/clocks';
import { withEntries } from '@/domain/base/copies';
import { derivedId } from '@/domain/base/hash';
import { dayStamp } from '@/domain/base/localTime';
import type { PairState, Person } from '@/domain/records/pairState';
import type { Heart, PointHistoryEntry } from '@/domain/records/rewards';
import { hasRubies } from './rubies';

/**
 * The balance that the pair shares, and the mascot (`heart`) whose mood follows it. Points fade away in five quiet
 * days, and rubies stay.
 */
type Balance = Pick<PairState, 'activityPoints' | 'pointHistory' | 'rewardCounts'> & {
  /** States of the first versions had none. */
  heart?: Heart;
};
type BalanceOfPerson = Balance & Pick<PairState, 'activePerson'>;

const DAY = 86_400_000;
const FADING_DAYS = 5;
export const POINT_HISTORY_LENGTH = 160;

/** The only way to add to the balance. The caller also sets the reward's key in `rewardCounts`. */
export function balanceChange<State extends BalanceOfPerson>(
  state: State,
  amount: number,
  label: string,
  source: PointHistoryEntry['source'],
  person: Person = state.activePerson,
  createdAt: number = serverNow(),
): State {
  const { raw, time } = heartValue(state, createdAt);
  const basis = Math.max(0, raw + amount);
  const history = state.pointHistory ?? [];

  const subject = [person, source, label, amount];
  let id = derivedId(createdAt, subject);
  // The same payment may be made twice in one millisecond, and needs two ids then.
  for (let count = 2; history.some((entry) => entry.id === id); count += 1) {
    id = derivedId(createdAt, [...subject, count]);
  }

  return {
    ...state,
    activityPoints: wholePoints(basis),
    heart: { basis, at: time, seenAt: time },
    pointHistory: [{ id, person, amount, label, source, createdAt }, ...history].slice(
      0,
      POINT_HISTORY_LENGTH,
    ),
  };
}

/** Pays a small reward, at most `limit` times a day for each person, until the pair's points become rubies. */
export function dailyReward<State extends BalanceOfPerson>(
  state: State,
  rewardName: string,
  amount: number,
  label: string,
  source: PointHistoryEntry['source'],
  limit = 1,
  now: number = serverNow(),
): State {
  if (hasRubies(state)) return state;
  const key = `${state.activePerson}:${dayStamp(now)}:${rewardName}`;
  const paid = state.rewardCounts[key] ?? 0;
  if (paid >= limit) return state;
  return {
    ...balanceChange(state, amount, label, source, state.activePerson, now),
    rewardCounts: withEntries(state.rewardCounts, { [key]: paid + 1 }),
  };
}

/**
 * The balance at the time `at`, or at its last change if that came later. `raw` isn't rounded. Points fade: after
 * `days` without a change, `fraction` of them is left. Rubies stay.
 */
export function heartValue(
  state: Balance,
  at: number = serverNow(),
): { raw: number; days: number; fraction: number; time: number } {
  const heart = state.heart ?? { basis: state.activityPoints, at, seenAt: at };
  const time = Math.max(at, heart.at, heart.seenAt);
  if (hasRubies(state)) return { raw: Math.max(0, state.activityPoints), days: 0, fraction: 1, time };
  const days = (time - heart.at) / DAY;
  const fraction = Math.max(0, 1 - (days / FADING_DAYS) ** 2);
  return { raw: Math.max(0, heart.basis * fraction), days, fraction, time };
}

/** Takes off the balance what has faded away until the time `at`. */
export function settleHeart<State extends Balance>(state: State, at: number): State {
  const { raw, time } = heartValue(state, at);
  const heart = state.heart ?? { basis: state.activityPoints, at: time, seenAt: time };
  const activityPoints = wholePoints(raw);
  if (activityPoints === state.activityPoints && heart.seenAt >= time) return state;
  return { ...state, activityPoints, heart: { ...heart, seenAt: time } };
}

/** Rounded down. Sums of fractions may miss a whole number by a tiny error: these count as whole. */
function wholePoints(value: number): number {
  return Math.floor(value + 0.000_000_01);
}

export type HeartMood = 'quiet' | 'angry' | 'sleepy' | 'playful' | 'hot';

export const heartLabels: Record<HeartMood, string> = {
  quiet: 'Вы отдаляетесь друг от друга.',
  angry: 'Вы снова замечаете друг друга.',
  sleepy: 'Контакт между вами возвращается.',
  playful: 'Вы всё смелее выражаете желания.',
  hot: 'Вы увлечены друг другом.',
};

export function heartMood(state: Balance): HeartMood {
  if (heartIsNew(state)) return 'sleepy';
  if (state.activityPoints <= 0) return 'quiet';
  // As of the last `settleHeart`, so that the mood changes together with the balance on the screen.
  const { days } = heartValue(state, state.heart?.seenAt);
  if (days >= 3) return 'angry';
  if (days >= 2) return 'sleepy';
  return state.activityPoints >= 80 ? 'hot' : 'playful';
}

export function heartDescription(state: Balance): string {
  return heartIsNew(state) ? 'Пока без общей активности.' : heartLabels[heartMood(state)];
}

/** The pair has never earned anything. */
export function heartIsNew(state: Balance): boolean {
  const basis = state.heart ? state.heart.basis : state.activityPoints;
  return state.activityPoints <= 0 && basis === 0 && !state.pointHistory?.length;
}
