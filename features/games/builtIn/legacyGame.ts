import { activityInfo, creatorActivityInfo } from '@/domain/activities/activityInfo';
import type { PairState } from '@/domain/records/pairState';
import type { GameScreenProps } from '@/features/games/common/gameScreenProps';
import { scenarioDescriptions } from '@/store/games/scenarioCards';

export type LegacyGame = ReturnType<typeof legacyGame>;

/** What `LegacyGameScreen` shows of a game: its texts, its kind, and whether it is for adults. */
export function legacyGame(state: Pick<PairState, 'customGames'>, id: string) {
  const own = state.customGames.find((game) => game.id === id);
  const info = own ? creatorActivityInfo(own) : activityInfo(id);
  const builtIn = Object.hasOwn(scenarioDescriptions, id) ? scenarioDescriptions[id] : info.practice;
  return {
    own,
    info,
    adult: info.tier !== 'classic',
    kind: id === 'draw' ? 'Игра' : 'Сценарий',
    description: own ? own.description : builtIn,
    introDescription: own ? own.description || 'Ответьте на карточки по очереди.' : builtIn,
  };
}

/** The session with this `sessionId`. Without a `sessionId`, the latest unfinished session of the game. */
export function sessionToResume(
  state: Pick<PairState, 'scenarioSessions'>,
  { id, sessionId, taskDay }: Pick<GameScreenProps, 'id' | 'sessionId' | 'taskDay'>,
) {
  return state.scenarioSessions.findLast(
    (session) =>
      session.gameId === id &&
      (sessionId ? session.id === sessionId : !session.endedAt && (!taskDay || session.taskDay === taskDay)),
  );
}
