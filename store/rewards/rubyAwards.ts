import { assignedTask } from '@/domain/activities/dailyTasks';
import { withEntries } from '@/domain/base/copies';
import { catalogueCategories, catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import { persons } from '@/domain/pair/persons';
import type { DayStamp, PairState } from '@/domain/records/pairState';
import type { AwardedPoints, PointHistoryEntry, RubySessionType } from '@/domain/records/rewards';
import { balanceChange } from '@/domain/rewards/points';
import {
  hasRubies,
  livedOffset,
  RUBY_DIVERSITY,
  RUBY_ENTRY_VERSION,
  RUBY_QUEST,
  RUBY_QUEST_FIRST,
  RUBY_SESSION,
  RUBY_VERSION,
  rubyClockKey,
  rubyClockSinceKey,
  rubyDay,
  rubyDayNumber,
  rubyEntryKey,
  rubyOffset,
  rubyQuestKey,
  rubyQuestPartKey,
  rubyVisitKey,
} from '@/domain/rewards/rubies';
import { isUnpaid, LAST_VISIT, withoutPastRewards } from './pastRewards';

/**
 * Who earns rubies, and how often. Every award has a key in `rewardCounts` that is set with the payment, so whatever is
 * replayed or done again pays nothing more.
 */

const FARTHEST_OFFSET = 14 * 60;

const sessionKeyOf = (key: string) => `ruby:session:${key}`;

/** The key that is set once `initialiseRubySessionLimits` has run for a pair, so that it does so only once. */
const LIMITS = 'ruby:session-limits:v1';

/** How long both have to be in another time zone before rubies and tasks go by its days. Short trips change nothing. */
const SETTLED = 3 * 86_400_000;

/** From the pair's first visit on, it has rubies in place of points. Later visits are only noted, and earn nothing. */
export function visitRubies(state: PairState, at: number, offsetMinutes?: number): PairState {
  if (!Number.isFinite(at) || at <= 0) return state;
  const offset = offsetMinutes ?? 0;
  if (!Number.isInteger(offset) || Math.abs(offset) > FARTHEST_OFFSET) return state;

  let next = state;
  if (!hasRubies(state)) {
    next = {
      ...withCounts(state, { [RUBY_VERSION]: at, 'ruby:offset': offset }),
      heart: { basis: state.activityPoints, at, seenAt: at },
    };
  }
  if (offsetMinutes !== undefined) next = noteClock(next, at, offset);
  next = followClock(next, at);
  const day = rubyDay(next, at);
  const yesterday = rubyDayNumber(day) - 1;
  if (!((next.rewardCounts[LAST_VISIT] ?? Number.NEGATIVE_INFINITY) >= yesterday)) {
    next = withoutPastRewards(withCounts(next, { [LAST_VISIT]: yesterday }));
  }
  const entry = rubyEntryKey(day, next.activePerson);
  if (!next.rewardCounts[entry]) next = withCounts(next, { [entry]: 1, [RUBY_ENTRY_VERSION]: 1 });
  const visit = rubyVisitKey(day);
  return next.rewardCounts[visit] ? next : withCounts(next, { [visit]: 1 });
}

function noteClock(state: PairState, at: number, offset: number): PairState {
  const { activePerson: person, rewardCounts } = state;
  if ((rewardCounts[rubyClockKey(person)] ?? rubyOffset(state)) === offset) return state;
  return withCounts(state, { [rubyClockKey(person)]: offset, [rubyClockSinceKey(person)]: at });
}

/** Changes the clock by which rubies are counted once both have lived in another time zone for `SETTLED`. */
function followClock(state: PairState, at: number): PairState {
  const lived = livedOffset(state);
  if (lived === rubyOffset(state)) return state;
  const settled = persons.every((person) => {
    const since = state.rewardCounts[rubyClockSinceKey(person)];
    return since !== undefined && since <= at - SETTLED;
  });
  return settled ? withCounts(state, { 'ruby:offset': lived }) : state;
}

/** Pays rubies, once for each `key`. */
export function awardRubies(
  state: PairState,
  key: string,
  amount: number,
  label: string,
  at: number,
): PairState {
  if (!hasRubies(state) || !(amount > 0) || state.rewardCounts[key] || isUnpaid(state, at)) return state;
  return withCounts(pay(state, amount, label, at), { [key]: 1 });
}

// --- Sessions, such as games and dates: one of each type is paid a day

export function rubySessionType(sessionKey: string): RubySessionType {
  const [kind, , , gameId] = sessionKey.split(':');
  switch (kind) {
    case 'practice':
      return 'practice';
    case 'activity-three':
      return 'activity';
    case 'date':
      return 'date';
    case 'table':
    case 'guess':
      return 'game';
    case 'legacy':
      // The drawing game is shown among the games. All other built-in ones count as scenarios.
      return gameId === 'draw' ? 'game' : 'scenario';
    default:
      return 'scenario';
  }
}

export function rubySessionDayKey(
  state: Pick<PairState, 'rewardCounts'>,
  type: RubySessionType,
  at: number,
): string {
  return `ruby:session-day:${rubyDay(state, at)}:${type}`;
}

export function awardRubySession(
  state: PairState,
  sessionKey: string,
  label: string,
  at: number,
  category?: string,
  amount: number = RUBY_SESSION,
): PairState {
  if (!hasRubies(state) || state.rewardCounts[sessionKeyOf(sessionKey)] || isUnpaid(state, at)) return state;
  const limited = initialiseRubySessionLimits(state, at);
  const dayKey = rubySessionDayKey(limited, rubySessionType(sessionKey), at);
  const paid = awardRubies(limited, dayKey, amount, label, at);
  // The key is set even if nothing was paid: a session over the day's limit isn't paid on another day either.
  const settled = withCounts(paid, { [sessionKeyOf(sessionKey)]: 1 });
  return recordRubyCategory(settled, `session:${sessionKey}`, category, at);
}

export function rubySessionRewardAvailable(state: PairState, sessionKey: string, at: number): boolean {
  if (!hasRubies(state) || state.rewardCounts[sessionKeyOf(sessionKey)] || isUnpaid(state, at)) return false;
  const limited = initialiseRubySessionLimits(state, at);
  return !limited.rewardCounts[rubySessionDayKey(limited, rubySessionType(sessionKey), at)];
}

/**
 * Marks the types of session for which the pair has been paid today, since only one session of each type is paid a day.
 * This is done once for each pair, for payments from before that rule.
 */
export function initialiseRubySessionLimits(state: PairState, at: number): PairState {
  if (!hasRubies(state) || state.rewardCounts[LIMITS]) return state;
  const today = rubyDay(state, at);
  const isToday = (time?: number) => Boolean(time) && rubyDay(state, time) === today;
  const counts: Record<string, number> = { [LIMITS]: at };
  for (const [sessionKey, time] of earlierSessions(state, today)) {
    if (!state.rewardCounts[sessionKeyOf(sessionKey)] || !isToday(time)) continue;
    counts[rubySessionDayKey(state, rubySessionType(sessionKey), at)] = 1;
  }
  const scenarioPaid = state.pointHistory.some(
    ({ amount, label, createdAt }) => amount > 0 && label === 'Завершённый сценарий' && isToday(createdAt),
  );
  if (scenarioPaid) counts[rubySessionDayKey(state, 'scenario', at)] = 1;
  return withCounts(state, counts);
}

/** The sessions that the pair may have ended today. */
function earlierSessions(state: PairState, today: DayStamp): [sessionKey: string, time?: number][] {
  const sessions: [string, number?][] = [];
  for (const { id, endedAt } of state.dateSessions) sessions.push([`date:${id}`, endedAt]);
  for (const { id, endedAt } of state.guessGames) sessions.push([`guess:${id}`, endedAt]);
  // The server would read the `ticHistory` of each old game by itself, and there may be thousands.
  const played = state.tableGames.filter(({ updatedAt }) => rubyDay(state, updatedAt) >= today);
  for (const { id, ticHistory = [], status, updatedAt } of played) {
    for (const { round, at } of ticHistory) sessions.push([`table:${id}:${round}`, at]);
    if (status === 'closed') sessions.push([`table:${id}`, updatedAt]);
  }
  for (const { id, endedAt } of state.scenarioSessions) {
    sessions.push([`scenario:${id}`, endedAt]);
    // The three questions of a series (`three:…`) were paid together, under one key (`triple:…`).
    const three = /^(three:.+:\d{4}-\d\d-\d\d:\d+):\d+(?::(?:me|partner))?$/.exec(id)?.[1];
    if (three) sessions.push([three.replace('three', 'triple'), endedAt]);
  }
  return sessions;
}

// --- Variety: activities of three categories on one day

export function recordRubyCategory(
  state: PairState,
  eventKey: string,
  category: string | undefined,
  at: number,
): PairState {
  const event = `ruby:variety:event:${eventKey}`;
  const known = ['games', 'scenarios', ...catalogueCategories.map(({ id }) => id)];
  if (!hasRubies(state) || !category || !known.includes(category) || state.rewardCounts[event]) return state;
  if (isUnpaid(state, at)) return state;
  const day = rubyDay(state, at);
  const ofDay = `ruby:variety:category:${day}:`;
  const recorded = withCounts(state, { [event]: 1, [ofDay + category]: 1 });
  // Looks up the key of each category instead of searching `rewardCounts`, which holds far more keys than these.
  const categories = new Set(known.filter((each) => recorded.rewardCounts[ofDay + each]));
  if (categories.size < 3) return recorded;
  return awardRubies(recorded, `ruby:variety:bonus:${day}`, RUBY_DIVERSITY, 'Разнообразие вдвоём', at);
}

// --- The task of the day: a part for whoever does it first, the rest when both have done it

export function awardDailyQuest(state: PairState, day: DayStamp, at: number, title?: string): PairState {
  const record = state.dailyTasks[day];
  if (!record?.completedBy.length) return state;
  const key = rubyQuestKey(day);
  if (state.rewardCounts[key]) return state;
  // The task was already paid with points, before the pair had rubies.
  if (state.rewardCounts[`me:${day}:daily-task`] || state.rewardCounts[`partner:${day}:daily-task`]) {
    return withCounts(state, { [key]: 1 });
  }

  const name = title ?? record.taskId;
  const first = awardRubies(
    state,
    rubyQuestPartKey(day),
    RUBY_QUEST_FIRST,
    `Шаг к близости · первая часть · ${name}`,
    at,
  );
  if (!record.completedBy.includes('me') || !record.completedBy.includes('partner')) return first;
  const both = awardRubies(
    first,
    key,
    RUBY_QUEST - RUBY_QUEST_FIRST,
    `Шаг к близости · выполнено вдвоём · ${name}`,
    at,
  );
  const category = catalogueMaterial(assignedTask(day, record).gameId)?.categoryId ?? 'attention';
  return recordRubyCategory(both, `quest:${day}`, category, at);
}

// --- Paying, and finding out what was earned

export function awardedSince(before: PointHistoryEntry[], after: PointHistoryEntry[]): AwardedPoints {
  const known = new Set(before.map(({ id }) => id));
  const awarded: AwardedPoints = { me: 0, partner: 0 };
  for (const { id, person, amount } of after) {
    if (amount > 0 && !known.has(id)) awarded[person] += amount;
  }
  return awarded;
}

function pay(state: PairState, amount: number, label: string, at: number): PairState {
  return balanceChange(state, amount, label, 'shared', state.activePerson, at);
}

export function withCounts(state: PairState, counts: Record<string, number>): PairState {
  return { ...state, rewardCounts: withEntries(state.rewardCounts, counts) };
}
