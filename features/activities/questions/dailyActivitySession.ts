import { isStillAsked, isWanted, wentOnIn } from '@/domain/activities/answeredQuestions';
import { isRealAnswer } from '@/domain/activities/answers';
import { serverNow } from '@/domain/base/clocks';
import { moodDayStamp } from '@/domain/moods/moodRules';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';

type Sessions = Pick<PairState, 'scenarioSessions' | 'activePerson'>;

/**
 * The session that an activity goes on with, if any. A question has one until both have answered it. There may be more all the
 * same, of older versions or of answers that were taken back: then that in which the partner waits for this person comes
 * first, and one that nobody has answered last.
 */
export function dailyActivitySession(
  { scenarioSessions, activePerson }: Sessions,
  predicate: (session: ScenarioSession) => boolean,
  now: number = serverNow(),
): ScenarioSession | undefined {
  const open = scenarioSessions.filter(
    (session) =>
      predicate(session) &&
      goesOn(session, activePerson, now) &&
      !wentOnIn(scenarioSessions, session, predicate),
  );
  return (
    open.findLast((session) => isWanted(session, activePerson)) ??
    open.findLast((session) => !awaits(session, activePerson)) ??
    open.at(-1)
  );
}

function goesOn(session: ScenarioSession, person: Person, now: number): boolean {
  const { cards, answers, organizer, invitedBy, cancelledAt, endedAt } = session;
  // Only whoever began a one-way session goes on with it. The partner must not learn that it came from a card.
  if (session.interaction === 'one-way' && (organizer ?? invitedBy) !== person) return false;
  if (cards.length === 1 && !isStillAsked(session, now)) return false;
  if (!endedAt) return !cancelledAt;
  // Both may come back to their answers on the day on which these have opened, and an evening may last past midnight.
  const answered = cards.length === 1 && cards.every(({ id }) => isRealAnswer(answers[id]?.[person]));
  return answered && !cancelledAt && moodDayStamp(endedAt) === moodDayStamp(now);
}

/** This person hasn't answered here. The partner may have begun it a moment ago, with their answer on its way. */
export const awaits = ({ cards, index, answers, endedAt }: ScenarioSession, person: Person): boolean =>
  !endedAt && !answers[cards[index]?.id ?? '']?.[person];
