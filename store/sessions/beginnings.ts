import { asking, isStillAsked, isWanted } from '@/domain/activities/answeredQuestions';
import type { DayStamp, Person } from '@/domain/base/common';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';

/**
 * Both partners may begin the same thing at the same moment, or one of them twice before the first start has reached
 * the server. The two starts become one, and the result must not depend on which of them arrives first:
 *
 * - A session is answered as soon as it has begun, also without a connection. So both phones give it the same id, and
 *   the answers of both find it.
 * - A plan for an activity has one id a day for the same reason (`newPlanId`).
 * - A game waits for the partner. If the partner starts the same game, they join the one that waits, unless the two
 *   starts name different wagers: nobody plays for a wager that they don't know.
 * - If the two starts differ in something else, such as who has invited, the one that was made earlier counts.
 */

type Beginning = { by: Person | undefined; at: number };

/** Whether a start was made before the other one. Of two with the same time, that of "me" counts as the earlier one. */
export function isEarlier(start: Beginning, other: Beginning): boolean {
  return start.at === other.at ? start.by === 'me' && other.by !== 'me' : start.at < other.at;
}

/**
 * The parts of the id of something that both may begin at once. These forms can't change: the partner's phone may have
 * an older version, and has to make the same id.
 */
type Subject =
  | [kind: 'question' | 'task', id: string]
  | [kind: 'daily' | 'question', day: DayStamp, question: string]
  | [kind: 'scenario' | 'game', id: string]
  | [kind: 'scenario' | 'game', day: DayStamp, id: string]
  | [kind: 'plan', calendar: string, activityKind: string, activity: string, day: string]
  /** The id of an earlier session about the same thing. */
  | [session: string];

/** The id of the next session about a subject. Both phones come to the same one. */
export function nextSessionId(sessions: readonly { id: string }[], ...subject: Subject): string {
  const taken = new Set(sessions.map(({ id }) => id));
  const first = subject.join(':');
  let id = first;
  for (let time = 2; taken.has(id); time += 1) id = `${first}:${time}`;
  return id;
}

/** For the session of a question: whether both phones would give it the same id. */
export const isForBoth = ({ id }: ScenarioSession): boolean => /^(?:question|daily):/.test(id);

/**
 * The session in which the partner waits for an answer to the same question. It may be another one than `begun`. If
 * this person then answered in `begun`, each would wait for the other.
 */
export function sessionOfPartner(
  { scenarioSessions, activePerson, partnerName }: PairState,
  begun: ScenarioSession,
  now: number,
): ScenarioSession | undefined {
  const [card] = begun.cards;
  // Without a partner's name, the partner has left the pair, and nobody waits for an answer any more.
  if (!card || !partnerName || !isForBoth(begun)) return undefined;
  const asksIt = asking(card);
  return scenarioSessions.findLast(
    (session) => asksIt(session) && isWanted(session, activePerson) && isStillAsked(session, now),
  );
}
