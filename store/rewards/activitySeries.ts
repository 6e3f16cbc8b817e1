import { isRealAnswer } from '@/domain/activities/answers';
import { serverNow } from '@/domain/base/clocks';
import { addDays, dayStamp, utcOffset } from '@/domain/base/localTime';
import { remembered } from '@/domain/base/remembered';
import { hasContent } from '@/domain/dialogue/messageContent';
import { countedNoun } from '@/domain/language/countedNoun';
import { otherPerson, persons } from '@/domain/pair/persons';
import { isMyNuancesSession } from '@/domain/questionnaire/questionnaire';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { TableGame } from '@/domain/records/games';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';
import type { RewardCounts } from '@/domain/records/rewards';
import type { ScenarioSession } from '@/domain/records/sessions';
import {
  dayByClock,
  hasRubies,
  livedOffset,
  rubyClockKey,
  rubyClockSinceKey,
  rubyDay,
  rubyDayNumber,
  rubyEntryKey,
} from '@/domain/rewards/rubies';
import type { StoreAction } from '@/store/actions';
import { ACTIVITY_DAY, KEPT_FOR_DAYS } from './pastRewards';
import { knownPractice } from './practiceReward';
import { withCounts } from './rubyAwards';

/**
 * For how many days in a row the partners have been doing something here for each other. The days stand in
 * `rewardCounts`, each with the time of its first activity. They begin at six in the morning: a late evening belongs to
 * the day before.
 */
export type PairActivitySeries = {
  /** Up to today, or up to yesterday while nothing has happened today. */
  count: number;
  today: DayStamp;
  todayDone: boolean;
  /** There was a series, and a day was missed. */
  broken: boolean;
  mascot: Mascot;
  caption: string;
  label: string;
};

type Mascot = 'cold' | 'normal' | 'warm';

export const pairMascotCaption: Record<Mascot, string> = {
  cold: 'Начни новую серию...',
  normal: 'Подборка на сегодня',
  warm: 'Продолжай серию!',
};

const DAY = 86_400_000;
const MORNING = 6 * 3_600_000;
const WARM_FROM = 7;
/**
 * When a pair has moved to a time zone further east, a date without an activity counts as missed only if the activities
 * before and after it are at least this far apart.
 */
const A_DAY_LATER = 1.5 * DAY;

/** Set in `rewardCounts` once `initialisePairActivitySeries` has marked the pair's earlier active days. */
export const SERIES = 'pair:activity-series:v1';

export function pairActivityDay(state: Pick<PairState, 'rewardCounts'>, at: number = serverNow()): DayStamp {
  return hasRubies(state) ? dayByClock(livedOffset(state), at - MORNING) : dayStamp(at - MORNING);
}

export function nextPairActivityDay(
  state: Pick<PairState, 'rewardCounts'>,
  now: number = serverNow(),
): number {
  const offset = hasRubies(state) ? livedOffset(state) : utcOffset(now);
  return (rubyDayNumber(pairActivityDay(state, now)) + 1) * DAY + MORNING - offset * 60_000;
}

/** The given time if something can have happened then. For a future or missing one, the present time. */
export function pairActivityEventTime(time: unknown, now: number = serverNow()): number {
  return isPast(time, now) ? time : now;
}

const isPast = (time: unknown, now: number): time is number =>
  Number.isFinite(time) && Number(time) > 0 && Number(time) <= now;

// --- How many days in a row the pair has been active

export function pairActivitySeries(state: PairState, now: number = serverNow()): PairActivitySeries {
  const series = seriesIn(state, now);
  const expected = withBothArrived(state, now);
  const there = expected && seriesIn(expected, now);
  return there && there.count > series.count ? there : series;
}

function seriesIn(state: PairState, now: number): PairActivitySeries {
  const days = activeDays(initialisePairActivitySeries(state, now).rewardCounts);
  const today = pairActivityDay(state, now);
  const number = rubyDayNumber(today);
  // A phone whose clock runs ahead may have marked days that are still to come. They don't count yet.
  const latest = days.findLastIndex((day) => day <= number);
  const todayDone = days[latest] === number;

  const newest = todayDone ? number : number - 1;
  let count = 0;
  while (days[latest - count] === newest - count) count += 1;

  const broken = latest >= 0 && count === 0;
  const mascot = broken ? 'cold' : count >= WARM_FROM ? 'warm' : 'normal';
  return {
    count,
    today,
    todayDone,
    broken,
    mascot,
    caption: pairMascotCaption[mascot],
    label: seriesLabel(count, broken),
  };
}

function seriesLabel(count: number, broken: boolean): string {
  if (count) return `${count} ${countedNoun(count, 'день', 'дня', 'дней')} подряд`;
  return broken ? 'Серия прервалась' : 'Начало серии';
}

/** The numbers of the active days, in order. Memoized: the mascot asks on every render, and a series may last for years. */
const activeDays = remembered((counts: RewardCounts): number[] =>
  Object.entries(counts)
    .filter(([key, time]) => key.startsWith(ACTIVITY_DAY) && time > 0)
    .map(([key]) => key.slice(ACTIVITY_DAY.length))
    // Only valid dates. `validDate` would take longer.
    .filter((day) => addDays(day, 0) === day)
    .map(rubyDayNumber)
    .sort((a, b) => a - b),
);

/** Marks the day as one on which the pair was active, if the action counts for that (`isActivity`). */
export function recordPairActivity(
  before: PairState,
  after: PairState,
  action: StoreAction,
  eventTime?: number,
): PairState {
  const time = action.now ?? serverNow();
  if (action.type === 'HYDRATE' || action.type === 'RUBY_VISIT') {
    return withMovedDays(before, initialisePairActivitySeries(after, time), time);
  }
  if (!isPast(time, time)) return after;
  const at = pairActivityEventTime(eventTime, time);
  // Nearly always the day is marked already, and there is no need to look at what was done.
  if (after.rewardCounts[SERIES] && unmarkedDays(after, at).length === 0) return after;
  if (!isActivity(before, after, action)) return after;

  const { rewardCounts } = initialisePairActivitySeries(before, time);
  const started = before.rewardCounts[SERIES]
    ? after
    : { ...after, rewardCounts: { ...rewardCounts, ...after.rewardCounts } };
  return withActiveDay(started, at);
}

/** Marks the day of this time as one on which the pair was active. */
export function withActiveDay(state: PairState, at: number): PairState {
  const days = unmarkedDays(state, at);
  return days.length ? withCounts(state, Object.fromEntries(days.map((key) => [key, at]))) : state;
}

/**
 * When the partners have flown west and only one of them has opened Kerno there, the series still goes by the clock at
 * home. By that clock a day may be over that is still going on where they are, and the series would seem to be broken.
 * So this gives the state as it will be once the other one has opened Kerno, too.
 */
function withBothArrived(state: PairState, now: number): PairState | undefined {
  const { rewardCounts } = state;
  const clockOf = (person: Person) => rewardCounts[rubyClockKey(person)];
  const first = persons.find((person) => (clockOf(person) ?? livedOffset(state)) < livedOffset(state));
  if (!hasRubies(state) || !first) return undefined;
  const other = otherPerson(first);
  // The loop below looks back over `KEPT_FOR_DAYS` days at most: earlier visits aren't stored any more.
  const left = rubyDay(
    state,
    Math.max(rewardCounts[rubyClockSinceKey(first)] ?? now, now - KEPT_FOR_DAYS * DAY),
  );
  for (let day = rubyDay(state, now); day > left; day = addDays(day, -1)) {
    // `other` has opened Kerno since `first` flew west, and wasn't in the new time zone: they haven't flown together.
    if (rewardCounts[rubyEntryKey(day, other)]) return undefined;
  }
  const clock = { [rubyClockKey(other)]: Number(clockOf(first)), [rubyClockSinceKey(other)]: now };
  return withMovedDays(state, withCounts(state, clock), now);
}

/**
 * While a person is in another time zone than the pair's, their active days are also stored by the dates of that zone,
 * under keys that begin like this. `withMovedDays` needs them if the pair changes over to that zone.
 */
const awayDays = (person: Person) => `pair:away-day:${person}:`;

function unmarkedDays(state: PairState, at: number): string[] {
  const { activePerson: person, rewardCounts } = state;
  const days = [ACTIVITY_DAY + pairActivityDay(state, at)];
  const clock = rewardCounts[rubyClockKey(person)];
  if (clock !== undefined && clock !== livedOffset(state)) {
    days.push(awayDays(person) + dayByClock(clock, at - MORNING));
  }
  return days.filter((key) => !rewardCounts[key]);
}

/**
 * If the pair's days go by another time zone in `after` than in `before`, moves active days to the dates that they have
 * in the new one.
 */
function withMovedDays(before: PairState, after: PairState, now: number): PairState {
  const clock = livedOffset(after);
  if (!hasRubies(before) || livedOffset(before) === clock) return after;
  const arrived = persons.filter((person) => after.rewardCounts[rubyClockKey(person)] === clock);
  const since = Math.min(...arrived.map((person) => after.rewardCounts[rubyClockSinceKey(person)] ?? now));
  const today = ACTIVITY_DAY + pairActivityDay(after, now);
  const rewardCounts = { ...after.rewardCounts };
  const recent = Object.entries(after.rewardCounts).filter(([, time]) => time >= since);
  const days: [day: string, time: number][] = [];
  for (const [key, time] of recent) {
    if (key.startsWith(ACTIVITY_DAY)) {
      const own = ACTIVITY_DAY + pairActivityDay(after, time);
      // `time` is the first activity of the day. If it falls on a later date in the new time zone, so do all others, and
      // the old date has none. Nor has a date that hasn't come yet in the new time zone.
      if (key < own || key > today) delete rewardCounts[key];
      days.push([own, time]);
    } else if (arrived.some((person) => key.startsWith(awayDays(person)))) {
      days.push([ACTIVITY_DAY + key.slice(-'YYYY-MM-DD'.length), time]);
    }
  }
  // If the two have moved east, their last activity before the move may fall on the next date in the new time zone.
  // That date is marked as well, or the series would seem to have a gap there.
  const [lastDay, last] = Object.entries(after.rewardCounts)
    .filter(([key, time]) => key.startsWith(ACTIVITY_DAY) && time < since)
    .reduce((latest, each) => (each[1] > latest[1] ? each : latest), ['', 0] as [string, number]);
  const there = ACTIVITY_DAY + pairActivityDay(after, last);
  const next = Math.min(now, ...days.map(([, time]) => time));
  if (there > lastDay && next - last < A_DAY_LATER) days.push([there, last]);
  for (const [day, time] of days) rewardCounts[day] ||= time;
  return { ...after, rewardCounts };
}

function isActivity(before: PairState, after: PairState, action: StoreAction): boolean {
  // Counts even when its reward was paid already, which leaves the state as it was.
  if (action.type === 'PRACTICE_COMPLETE') return knownPractice(action.id);
  if (after === before) return false;

  const person = before.activePerson;
  switch (action.type) {
    case 'MESSAGE': {
      const { message } = action;
      return message.from === person && saysSomething(message) && !isEvent(message);
    }
    case 'VOICE_SEND':
      // The recording is the person's own, since the reducer refuses any other.
      return true;
    case 'MOOD_SAVE':
    case 'MOOD':
    case 'MOOD_CARE':
      return Boolean(after.moods[person]) && after.moods[person] !== before.moods[person];
    case 'MY_NUANCES_SAVE':
      return (
        Boolean(after.personalNuances[person]) &&
        after.personalNuances[person] !== before.personalNuances[person]
      );
    case 'SCENARIO_ANSWER': {
      // The answer may have gone into another session than the one that the action names: two phones may have begun the
      // same question in two sessions.
      const isGiven = ({ answers }: ScenarioSession, place: number) => {
        const known = before.scenarioSessions[place]?.answers;
        if (answers === known) return false;
        return Object.entries(answers).some(
          ([card, { [person]: answer }]) => isRealAnswer(answer) && answer !== known?.[card]?.[person],
        );
      };
      return action.person === person && after.scenarioSessions.some(isGiven);
    }
    case 'TABLE_GAME_MOVE':
      return tableGame(after, action.id)?.tic !== tableGame(before, action.id)?.tic;
    case 'TABLE_GAME_ALIAS':
      return tableGame(after, action.id)?.alias !== tableGame(before, action.id)?.alias;
    case 'TABLE_GAME_NEXT':
    case 'TABLE_GAME_WISH': {
      const known = cardHistory(tableGame(before, action.id)).length;
      return cardHistory(tableGame(after, action.id)).slice(known).some(wasPlayed);
    }
    case 'GUESS_CHOOSE': {
      const roundsIn = (state: PairState) => state.guessGames.find(({ id }) => id === action.id)?.rounds;
      return roundsIn(after) !== roundsIn(before);
    }
    case 'DATE_SESSION_FINISH': {
      const endIn = (state: PairState) => state.dateSessions.find(({ id }) => id === action.id)?.endedAt;
      return !endIn(before) && Boolean(endIn(after));
    }
    case 'TASK_COMPLETE': {
      const doneIn = (state: PairState) => state.dailyTasks[action.day]?.completedBy.length ?? 0;
      return doneIn(after) !== doneIn(before);
    }
    case 'DATE_SURPRISE_CREATE':
      // The day on which the partner is invited counts. On the day of the plan, it would tell them of a secret.
      return after.dateSurprises.some(({ id, notifiedAt }) => id === action.id && notifiedAt !== undefined);
    default:
      return false;
  }
}

const isEvent = ({ systemEvent, activityStart }: ChatMessage) => Boolean(systemEvent || activityStart);

const saysSomething = (message: ChatMessage) => Boolean(message.text?.trim()) || hasContent(message);

const tableGame = (state: PairState, gameId: string) => state.tableGames.find(({ id }) => id === gameId);

type PlayedCard = { skipped?: boolean; ratings?: readonly unknown[]; at: number };

const cardHistory = (game?: TableGame): PlayedCard[] => game?.truth?.history ?? game?.wish?.history ?? [];

/** Whether a part of the card was played: its task, if it isn't `skipped`, or one of the questions (`ratings`). */
const wasPlayed = ({ skipped, ratings = [] }: PlayedCard) =>
  !skipped || ratings.some((rating) => rating !== null);

/** For somebody who has just come: forgets a series in which a day was missed, so that they aren't greeted by it. */
export function withoutBrokenSeries(state: PairState, now: number): PairState {
  const marked = initialisePairActivitySeries(state, now);
  if (!pairActivitySeries(marked, now).broken) return marked;
  const others = Object.entries(marked.rewardCounts).filter(
    ([key]) => !key.startsWith(ACTIVITY_DAY) && !persons.some((person) => key.startsWith(awayDays(person))),
  );
  return { ...marked, rewardCounts: Object.fromEntries(others) };
}

// --- Marking active days from before Kerno stored them

/** Labels of payments for something that a person has done. They tell on which days the pair was active. */
const activityLabel =
  /^(?:Выбор настроения|Первое сообщение|3 ответа|Практика ·|Игра ·|Сценарий ·|Свидание ·|Шаг к близости)/;

/**
 * Marks the days on which the pair was active before Kerno stored such days. They count for its series of active days,
 * too. This is done once for each pair.
 */
export function initialisePairActivitySeries(state: PairState, now: number = serverNow()): PairState {
  if (state.rewardCounts[SERIES]) return state;
  const rewardCounts: RewardCounts = { ...state.rewardCounts, [SERIES]: 1 };
  for (const time of earlierActivities(state)) {
    if (!time || !(time <= now)) continue;
    const key = ACTIVITY_DAY + pairActivityDay(state, time);
    rewardCounts[key] ||= time;
  }
  return { ...state, rewardCounts };
}

function earlierActivities(state: PairState): (number | undefined)[] {
  const paid = state.pointHistory.filter(
    ({ amount, source, label }) =>
      amount > 0 && (source === 'message' || source === 'game' || activityLabel.test(label)),
  );
  const written = state.messages.filter(
    (message) =>
      message.from !== 'system' &&
      !isEvent(message) &&
      !message.notificationFor &&
      !message.scenarioSessionId &&
      !message.checkinSessionId &&
      saysSomething(message),
  );
  // What each has told in «Мои тонкости» may be from before the two met.
  const answered = state.scenarioSessions.filter(
    ({ id, cancelledAt, answers }) =>
      !cancelledAt &&
      !isMyNuancesSession(id) &&
      Object.values(answers).some((ofCard) => Object.values(ofCard).some(isRealAnswer)),
  );
  return [
    ...paid.map(({ createdAt }) => createdAt),
    ...written.map(({ createdAt }) => createdAt),
    ...[state.moods.me, state.moods.partner].map((mood) => mood?.at),
    ...answered.map(({ endedAt }) => endedAt),
    ...state.dateSessions.map(({ endedAt }) => endedAt),
    ...state.guessGames.filter(({ stage }) => stage === 'complete').map(({ endedAt }) => endedAt),
    ...state.tableGames.flatMap((game) => [
      ...(game.ticHistory ?? []).map(({ at }) => at),
      ...cardHistory(game)
        .filter(wasPlayed)
        .map(({ at }) => at),
    ]),
  ];
}
