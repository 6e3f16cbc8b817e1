import { isAdultSession } from '@/domain/activities/adultSubjects';
import { snapshotCard } from '@/domain/activities/answers';
import { dailyTaskCatalog } from '@/domain/activities/dailyTasks';
import { isMinorAmong } from '@/domain/pair/adultContent';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { isEarlier } from './beginnings';
import { restoreSession } from './restoreSessions';
import { inviteToStep } from './stepEvents';

/** @param given the session as the sender made it: what it is about, and its cards */
export function startSession(state: PairState, given: unknown, now: number): PairState {
  const session = restoreSession(given);
  if (!session || !isAllowed(session)) return state;
  const met = state.scenarioSessions.find(({ id }) => id === session.id);
  if (met) return meet(state, met, session);
  if (isMinorAmong(state) && isAdultSession(state, session)) return state;

  const started: ScenarioSession = {
    ...session,
    createdAt: session.createdAt || now,
    organizer: session.interaction === 'one-way' ? state.activePerson : session.organizer,
    cards: session.cards.map((card) => snapshotCard(card, state)),
    index: 0,
    answers: {},
    answeredAt: undefined,
    changedAt: undefined,
    endedAt: undefined,
    cancelledAt: undefined,
    agreementDeclinedAt: undefined,
    skippedSteps: undefined,
    agreementProposal: undefined,
    awardedPoints: { me: 0, partner: 0 },
  };
  return { ...state, scenarioSessions: [...state.scenarioSessions, started] };
}

/** Both have started the same session. The partner who was earlier organises it, unless that is `settled` already. */
function meet(state: PairState, met: ScenarioSession, { createdAt, organizer }: ScenarioSession): PairState {
  const settled = met.activityKind || met.endedAt || met.agreementProposal;
  const leads = isEarlier({ by: organizer, at: createdAt }, { by: met.organizer, at: met.createdAt });
  if (settled || !leads || !createdAt || !organizer) return state;
  const scenarioSessions = state.scenarioSessions.map((each) =>
    each === met ? { ...met, createdAt, organizer } : each,
  );
  return { ...state, scenarioSessions };
}

function isAllowed({ activityKind, interaction, cards, taskId, revealAt }: ScenarioSession): boolean {
  if (activityKind && cards.length !== 1) return false;
  // A task that is a game is played in a session of that game, and has none of its own.
  if (activityKind === 'task' && !dailyTaskCatalog.some(({ id, kind }) => id === taskId && kind !== 'game')) {
    return false;
  }
  return interaction !== 'one-way' || (activityKind === 'question' && !cards[0]?.agreement && !revealAt);
}

/** A question that the partner is told of before anybody has answered it. */
export function sendQuestion(state: PairState, given: ScenarioSession, now: number): PairState {
  if (given?.activityKind !== 'question' || given.interaction === 'one-way') return state;
  const next = startSession(state, { ...given, invitedBy: state.activePerson }, now);
  const session = next.scenarioSessions.at(-1);
  const card = session?.cards[0];
  return next === state || !session || !card ? state : inviteToStep(next, session, card);
}
