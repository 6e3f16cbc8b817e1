import { DateArticleScreen } from '@/features/activities/dates/DateArticleScreen';
import { DailyTaskSeriesScreen } from '@/features/activities/questions/DailyTaskSeriesScreen';
import { SingleQuestionScreen } from '@/features/activities/questions/SingleQuestionScreen';
import { useCatalogue } from '@/host/state/useCatalogue';
import { useApp } from '@/store/storeContext';
import { GameNoteSheet } from './common/GameNoteSheet';
import { TaskActivityScreen } from './dailyTask/TaskActivityScreen';
import { GameScreen } from './GameScreen';
import { type GameRequest, gameRoute } from './gameRoute';
import { GuessGameScreen } from './guess/GuessGameScreen';
import { TableGameScreen } from './table/TableGameScreen';

type Closing = { onClose: () => void };

/** Opens the game, task or session that was asked for by its id. Without an id it is closed. */
export function GameSheet({ id, ...rest }: Partial<GameRequest> & Closing) {
  return id ? <RequestedScreen id={id} {...rest} /> : null;
}

/** A `key` makes sure that another request mounts a new screen. */
function RequestedScreen({ onClose, ...request }: GameRequest & Closing) {
  const { id, sessionId, stepId, taskDay } = request;
  const { state } = useApp();
  const route = useCatalogue().read(() => gameRoute(state, request));

  switch (route.screen) {
    case 'series':
      return <DailyTaskSeriesScreen day={route.day} onClose={onClose} />;
    case 'date':
      return (
        <DateArticleScreen
          key={route.sessionId}
          material={route.material}
          sessionId={route.sessionId}
          onClose={onClose}
        />
      );
    case 'table':
      return (
        <TableGameScreen
          key={`${id}:${sessionId ?? 'preview'}`}
          id={route.id}
          sessionId={sessionId}
          onClose={onClose}
        />
      );
    case 'guess':
      return (
        <GuessGameScreen
          key={id}
          collectionId={route.collectionId}
          sessionId={route.sessionId}
          onClose={onClose}
        />
      );
    case 'question':
      return (
        <SingleQuestionScreen
          key={route.sessionId}
          sessionId={route.sessionId}
          taskDay={route.taskDay}
          question={route.question}
          onClose={onClose}
        />
      );
    case 'task':
      return (
        <TaskActivityScreen
          key={route.sessionId}
          id={route.taskId}
          sessionId={route.sessionId}
          onClose={onClose}
        />
      );
    case 'lost':
      return <GameNoteSheet title="Сценарий" note="Эта сессия недоступна." onClose={onClose} />;
    default:
      return (
        <GameScreen
          key={[id, sessionId, stepId].join(':')}
          id={id}
          sessionId={sessionId}
          stepId={stepId}
          taskDay={taskDay}
          onClose={onClose}
        />
      );
  }
}
