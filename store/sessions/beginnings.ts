import { asking, isStillAsked, isWanted } from '@/domain/activities/answeredQuestions';
import type { DayStamp, Person } from '@/domain/base/common';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';

/**
 * What the two begin together, both may begin at the same moment, or one of them again before the first start has
 * arrived. It is one all the same, and it must not depend on which start the server hears of first:
 *
 * - A session is answered as soon as it has begun, also without a connection. So both phones give it the same id, and
 *   the answers of both find it.
 * - A plan for an activity has one id a day for the same reason (`newPlanId`). For another hour it is moved, which the
 *   dialogue tells.
 * - A game waits for the partner. The second start is that of the partner who has been waited for: it joins the game,
 *   unless it is one that would be played for a wish that they haven't heard of.
 * - What can be only one's, such as who has invited and what is at stake, is that of the start that was made earlier.
 */

type Beginning = { by: Person | undefined; at: number };

/** Whether this start was made before the other one. */
export function isEarlier(start: Beginning, other: Beginning): boolean {
  return start.at === other.at ? start.by === 'me' && other.by !== 'me' : start.at < other.at;
}

/** What the two may begin at once. One of their phones may have an older version, which goes on to make these very ids. */
type Subject =
  | [kind: 'question' | 'task', id: string]
  | [kind: 'daily' | 'question', day: DayStamp, question: string]
  | [kind: 'scenario' | 'game', id: string]
  | [kind: 'scenario' | 'game', day: DayStamp, id: string]
  | [kind: 'plan', calendar: string, activityKind: string, activity: string, day: string]
  /** Another session for what has had this one. */
  | [session: string];

/** The id that both phones come to for the next session about the same. */
export function nextSessionId(sessions: readonly { id: string }[], ...subject: Subject): string {
  const taken = new Set(sessions.map(({ id }) => id));
  const first = subject.join(':');
  let id = first;
  for (let time = 2; taken.has(id); time += 1) id = `${first}:${time}`;
  return id;
}

/** Whether two phones would begin a question under this id. Whoever has no partner takes another, and meets nobody there. */
export const isForBoth = ({ id }: ScenarioSession): boolean => /^(?:question|daily):/.test(id);

/**
 * The session in which the partner waits for an answer to the same question. They may have come to it in another way, such as
 * the task of the day, or with a version that gives it another id: then each would wait for the other.
 */
export function sessionOfPartner(
  { scenarioSessions, activePerson, partnerName }: PairState,
  begun: ScenarioSession,
  now: number,
): ScenarioSession | undefined {
  const [card] = begun.cards;
  // Whoever was left has no partner's name. What waits there is none of their business any more.
  if (!card || !partnerName || !isForBoth(begun)) return undefined;
  const asksIt = asking(card);
  return scenarioSessions.findLast(
    (session) => asksIt(session) && isWanted(session, activePerson) && isStillAsked(session, now),
  );
}
