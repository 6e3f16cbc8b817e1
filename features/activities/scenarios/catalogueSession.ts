import type { DayStamp, Person } from '@/domain/base/common';
import { addDays, dayStamp, formatLocal, timeOnDay } from '@/domain/base/localTime';
import { materialCards } from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import type { SharedEvent } from '@/domain/records/calendar';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { dailyActivitySession } from '@/features/activities/questions/dailyActivitySession';

/** The time that is proposed for a planned date, and for the opening of a surprise. */
export const EVENING = '20:00';

type Wanted = {
  /** The id that a series of three materials has set for the session. */
  tripletId?: string;
  sessionId?: string;
  taskDay?: DayStamp;
};

/** The session that the screen of a material continues, if there is one. */
export function foundSession(
  state: Pick<PairState, 'scenarioSessions' | 'activePerson'>,
  materialId: string,
  { tripletId, sessionId, taskDay }: Wanted,
  now: number,
): ScenarioSession | undefined {
  const named = state.scenarioSessions.find(({ id }) => id === (tripletId ?? sessionId));
  if (named || tripletId) return named;
  const plays = ({ gameId, rewardGameId }: ScenarioSession) =>
    gameId === materialId || rewardGameId === materialId;
  return taskDay
    ? state.scenarioSessions.findLast((each) => each.taskDay === taskDay && !each.cancelledAt && plays(each))
    : dailyActivitySession(state, (each) => !each.taskDay && plays(each), now);
}

type Dialogue = Pick<PairState, 'messages' | 'chatPage' | 'activePerson'>;

/** The person who has invited to an activity is its organiser, even if the other one begins it. */
function organizerOf({ messages, chatPage, activePerson }: Dialogue, materialId: string): Person {
  const open = messages.findLast(
    ({ invitation }) => invitation?.gameId === materialId && invitation.status !== 'completed',
  );
  // The invitation may be older than the messages that this device holds.
  const older = chatPage?.activityRefs?.findLast(({ game }) => game === materialId);
  return open?.invitation?.by ?? older?.by ?? activePerson;
}

/** The next moment at which the clock shows this time: today, or else tomorrow. */
function nextTime(clock: string, now: number): number {
  const today = timeOnDay(dayStamp(now), clock);
  return today > now ? today : timeOnDay(addDays(dayStamp(now), 1), clock);
}

type Start = { id: string; taskDay?: DayStamp; revealTime: string; now: number };

export function startedSession(
  state: Dialogue,
  material: IndexedMaterial,
  { id, taskDay, revealTime, now }: Start,
): ScenarioSession {
  const session: ScenarioSession = {
    id,
    gameId: material.id,
    catalogueId: material.id,
    rewardGameId: material.id,
    title: material.title,
    cards: materialCards(material),
    index: 0,
    answers: {},
    createdAt: now,
    organizer: organizerOf(state, material.id),
    ...(taskDay && { taskDay }),
  };
  if (!material.delayedReveal) return session;

  const revealAt = nextTime(revealTime, now);
  const when = formatLocal(revealAt, { day: 'numeric', month: 'long', hour: '2-digit', minute: '2-digit' });
  const cards = session.cards.map((card, index) =>
    index === 0 ? { ...card, prompt: `${card.prompt} Откроется ${when}.` } : card,
  );
  return { ...session, cards, revealAt };
}

/** The event with which the calendar's form opens when somebody plans an activity. */
export function plannedEvent(
  { id, title }: { id: string; title: string },
  eventId: string,
  day: DayStamp,
  kind: 'game' | 'date' = 'game',
): SharedEvent {
  return {
    id: eventId,
    title,
    date: '',
    isoDate: day,
    time: EVENING,
    recurrence: 'none',
    reminder: true,
    activity: { kind, id, title },
  };
}
