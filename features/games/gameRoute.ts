import { assignedTask } from '@/domain/activities/dailyTasks';
import type { PoolQuestion } from '@/domain/activities/questionCategories';
import type { DayStamp } from '@/domain/base/common';
import { catalogueMaterial, materialAdult } from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import type { PairState } from '@/domain/records/pairState';
import { type NamedGame, namedGame } from './namedGame';

export type GameRequest = {
  /** The id of a game, a material or a task. */
  id: string;
  sessionId?: string;
  stepId?: string;
  dateSessionId?: string;
  /** If the game is opened as the task of a day: that day. */
  taskDay?: DayStamp;
};

export type GameRoute =
  | { screen: 'series'; day: DayStamp }
  | { screen: 'date'; material: IndexedMaterial; sessionId: string }
  | Extract<NamedGame, { screen: 'guess' | 'table' }>
  | { screen: 'question'; sessionId: string; taskDay?: DayStamp; question: PoolQuestion }
  | { screen: 'task'; sessionId: string; taskId: string }
  | { screen: 'lost' }
  | { screen: 'game' };

/** Which screen a request is for. The first rule that fits decides. */
export function gameRoute(
  state: PairState,
  { id, sessionId, dateSessionId, taskDay }: GameRequest,
): GameRoute {
  if (taskDay && assignedTask(taskDay, state.dailyTasks[taskDay]).materialIds) {
    return { screen: 'series', day: taskDay };
  }

  const material = catalogueMaterial(id);
  // The screen for dates doesn't check whether the person may see adult content. If they may not, the code below leads
  // to a screen that checks it.
  if (dateSessionId && material?.date && (!materialAdult(material) || adultActivityAllowed(state))) {
    return { screen: 'date', material, sessionId: dateSessionId };
  }

  const game = namedGame(id);
  if (game.screen === 'guess' || game.screen === 'table') return game;
  if (!sessionId) return { screen: 'game' };

  const session = state.scenarioSessions.find((each) => each.id === sessionId && each.gameId === id);
  if (!session) return { screen: 'lost' };
  const [card] = session.cards;
  if (session.activityKind === 'question' && card) {
    const category = session.questionCategory ?? 'us';
    const question = { ...card, category, sourceGameId: session.rewardGameId ?? session.gameId };
    return { screen: 'question', sessionId, taskDay: session.taskDay, question };
  }
  if (session.activityKind === 'task' && session.taskId) {
    return { screen: 'task', sessionId, taskId: session.taskId };
  }
  return { screen: 'game' };
}
