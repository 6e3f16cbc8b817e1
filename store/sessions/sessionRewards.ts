import { isRealAnswer } from '@/domain/activities/answers';
import { dailyTaskCatalog } from '@/domain/activities/dailyTasks';
import { dayStamp } from '@/domain/base/localTime';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { dailyReward } from '@/domain/rewards/points';
import { hasRubies, rubyDay } from '@/domain/rewards/rubies';
import type { Reduce } from '@/store/actions';
import { recordActivityAnswer } from '@/store/rewards/activityBonus';
import { awardedSince, awardRubySession, recordRubyCategory } from '@/store/rewards/rubyAwards';
import { completeAnswered, taskRewardAvailable } from '@/store/tasks/taskReducer';
import { reduceWish } from '@/store/wishes/wishReducer';

/**
 * What follows an answer or a skip: it may complete the task of the day or a game, and be paid. Pairs that
 * have no rubies yet still get the older points.
 */

type Step = {
  /** The session as it was before the answer or the skip. `session` is the one after it. */
  old: ScenarioSession;
  session: ScenarioSession;
  /** None when the step was skipped. */
  answer?: string;
  now: number;
};

export function followStep(before: PairState, after: PairState, step: Step, reduce: Reduce): PairState {
  const next = hasRubies(before) ? payRubies(after, step, reduce) : payPoints(after, step, reduce);
  return step.answer === undefined ? next : noteAwards(before, next, step.session.id);
}

const completed = ({ old, session }: Step) =>
  Boolean(session.endedAt) && !session.cancelledAt && !old.endedAt;

const creditedGame = ({ rewardGameId, gameId }: ScenarioSession) => rewardGameId ?? gameId;

function payRubies(state: PairState, step: Step, reduce: Reduce): PairState {
  const { session, answer, now } = step;
  const { id, taskDay, activityKind, interaction } = session;
  const gameId = creditedGame(session);
  let next = state;
  const isForTwo = activityKind === 'question' && interaction !== 'one-way';
  // The question of the day may be answered in a session from an earlier day. So today counts, and not `taskDay`.
  const day = isForTwo ? rubyDay(state, now) : taskDay;
  if (day && answer !== undefined && !session.cancelledAt) {
    next = reduce(next, { type: 'TASK_COMPLETE', day, gameId, answer, now });
    if (isForTwo && completed(step)) next = completeAnswered(next, day, now);
  }
  const isTask = next.dailyTasks !== state.dailyTasks;
  // This answer may have been given before the partner's, but arrive after it. The session then ended when the partner
  // answered (`endedAt`), maybe on a later day, and the two answers may complete the task of that day as well.
  const { endedAt = now } = session;
  if (isForTwo && completed(step) && endedAt > now) {
    next = completeAnswered(next, rubyDay(state, endedAt), endedAt);
  }
  if (!taskDay && completed(step)) {
    if (!activityKind) {
      next = awardRubySession(next, `scenario:${id}`, `Сценарий · ${session.title}`, now, 'scenarios');
    } else if (interaction !== 'one-way' && bothAnswered(session)) {
      next = recordRubyCategory(next, `question:${id}`, catalogueMaterial(gameId)?.categoryId, now);
    }
  }
  return answer === undefined || isTask ? next : recordActivityAnswer(next, session, now);
}

function bothAnswered({ cards, answers }: ScenarioSession): boolean {
  return cards.every(({ id }) => isRealAnswer(answers[id]?.me) && isRealAnswer(answers[id]?.partner));
}

function payPoints(state: PairState, step: Step, reduce: Reduce): PairState {
  const { session, answer, now } = step;
  if (session.activityKind === 'task')
    return answer === undefined ? state : payTask(state, session, answer, now);
  if (!completed(step)) return state;

  const { activePerson } = state;
  const { taskDay, activityKind } = session;
  const rewardOnly = activityKind === 'question';
  const id = creditedGame(session);
  const persons: Person[] =
    session.interaction === 'one-way' ? [session.organizer ?? activePerson] : ['me', 'partner'];
  let next = state;
  // Everybody who took part completes the game, and not only whoever gave the last answer.
  for (const person of persons) {
    next = reduce({ ...next, activePerson: person }, { type: 'GAME_COMPLETE', id, rewardOnly, now });
    if (!taskDay) continue;
    const gameId = rewardOnly ? id : session.gameId;
    next = reduce(next, { type: 'TASK_COMPLETE', day: taskDay, gameId, now });
  }
  return { ...next, activePerson };
}

function payTask(state: PairState, session: ScenarioSession, answer: string, now: number): PairState {
  const { activePerson } = state;
  const task = dailyTaskCatalog.find(({ id }) => id === session.taskId);
  if (!task) return state;
  let next = state;
  if (taskRewardAvailable(state, dayStamp(now))) {
    next = dailyReward(next, 'daily-task', 10, `Задание · ${task.title}`, 'shared', 1, now);
  }
  if (task.kind !== 'wish') return next;
  const wish = {
    id: `task-wish:${session.id}:${activePerson}`,
    title: answer,
    subtitle: '',
    category: '',
    imageKey: '',
    done: false,
    visibility: 'shared' as const,
    owner: activePerson,
    createdAt: now,
  };
  return reduceWish(next, { type: 'WISH_ADD', wish, now }, false);
}

/** Adds what was just paid to the session's `awardedPoints`, which the screen at its end shows. */
function noteAwards(before: PairState, after: PairState, sessionId: string): PairState {
  const { me, partner } = awardedSince(before.pointHistory, after.pointHistory);
  if (!me && !partner) return after;
  return {
    ...after,
    scenarioSessions: after.scenarioSessions.map((session) => {
      const { id, awardedPoints: paid } = session;
      if (id !== sessionId || !paid) return session;
      return { ...session, awardedPoints: { me: paid.me + me, partner: paid.partner + partner } };
    }),
  };
}
