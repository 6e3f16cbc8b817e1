import { isStillAsked, isWanted, wentOnIn } from '@/domain/activities/answeredQuestions';
import { isRealAnswer } from '@/domain/activities/answers';
import { serverNow } from '@/domain/base/clocks';
import { moodDayStamp } from '@/domain/moods/moodRules';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';

type Sessions = Pick<PairState, 'scenarioSessions' | 'activePerson'>;

/**
 * The session in which an activity is continued, if any. Of several, the one in which the partner waits for this
 * person's answer is chosen first, and one that nobody has answered last.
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
  // In a one-way session, one person does something for the other, who must not learn that a card suggested it. So only
  // the person who has begun the session can continue it.
  if (session.interaction === 'one-way' && (organizer ?? invitedBy) !== person) return false;
  if (cards.length === 1 && !isStillAsked(session, now)) return false;
  if (!endedAt) return !cancelledAt;
  // People may come back to the answers of a finished session on the same day, which ends at six in the morning.
  const answered = cards.length === 1 && cards.every(({ id }) => isRealAnswer(answers[id]?.[person]));
  return answered && !cancelledAt && moodDayStamp(endedAt) === moodDayStamp(now);
}

/** Whether this person has yet to answer, no matter whether the partner has. */
export const awaits = ({ cards, index, answers, endedAt }: ScenarioSession, person: Person): boolean =>
  !endedAt && !answers[cards[index]?.id ?? '']?.[person];
