import { skippedAnswer } from '@/domain/activities/answers';
import { serverNow } from '@/domain/base/clocks';
import { dayStamp } from '@/domain/base/localTime';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';

/** The session that an activity goes on with, if any. A question answered yesterday is a new question today. */
export function dailyActivitySession(
  { scenarioSessions, activePerson }: Pick<PairState, 'scenarioSessions' | 'activePerson'>,
  predicate: (session: ScenarioSession) => boolean,
  now: number = serverNow(),
): ScenarioSession | undefined {
  return scenarioSessions.findLast((session) => {
    const { cards, answers, organizer, invitedBy } = session;
    if (!predicate(session) || session.cancelledAt) return false;
    // Only whoever began a one-way session goes on with it. The partner must not learn that it came from a card.
    if (session.interaction === 'one-way' && (organizer ?? invitedBy) !== activePerson) return false;
    const answered = cards.some(({ id }) => {
      const answer = answers[id]?.[activePerson];
      return answer && answer !== skippedAnswer;
    });
    // The first answer starts the session, but it belongs to the day on which the answers opened.
    const day = dayStamp(session.endedAt ?? session.createdAt);
    return answered && cards.length === 1 ? day === dayStamp(now) : !session.endedAt;
  });
}
