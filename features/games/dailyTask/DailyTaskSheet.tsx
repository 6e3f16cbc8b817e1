/*
 * Leads a person through the task of a day: from the intro to the answer form, then to the saved
 * answer, and to the answers of both partners. Which page is shown is worked out on each render
 * from the day's record, the state confirmed by the server and the `started` flag. Actions go to
 * the store, and the changed record brings the next page. A task that is a game is passed to
 * `onGame` instead of being answered here.
 */
import { useEffect } from 'react';
import { assignedTask } from '@/domain/activities/dailyTasks';
import type { DayStamp } from '@/domain/base/common';
import { otherPerson } from '@/domain/pair/persons';
import { hasRubies, rubyDay } from '@/domain/rewards/rubies';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { ActivityIntro } from '@/features/games/common/ActivityIntro';
import { useCatalogue } from '@/host/state/useCatalogue';
import { useLatest } from '@/platform/running/useLatest';
import { useNow } from '@/platform/running/useNow';
import { usePlace } from '@/platform/views/coveringWindows';
import { useApp } from '@/store/storeContext';
import { Txt } from '@/ui/kit/Txt';
import { useSync } from '@/ui/sync/syncContext';
import { C } from '@/ui/tokens';
import { BothAnswers, SavedAnswer, TaskAnswerForm } from './TaskAnswers';
import { taskInfo } from './taskInfo';

type Props = {
  onClose: () => void;
  /** Called if the task is a game, to open it in place of this sheet. */
  onGame: (gameId: string, day: DayStamp) => void;
};

/** The task of one day. Without a day it is closed. */
export function DailyTaskSheet({ day, ...rest }: Props & { day?: DayStamp | null }) {
  // The key mounts a new screen for another day, so `started` of one day can't carry over to the
  // next.
  return day ? <TaskScreen key={day} day={day} {...rest} /> : null;
}

function TaskScreen({ day, onClose, onGame }: Props & { day: DayStamp }) {
  const { state, dispatch, toast } = useApp();
  const person = state.activePerson;
  const catalogue = useCatalogue();
  const record = state.dailyTasks[day];
  const task = catalogue.read(() => assignedTask(day, record));
  const gameId = task.kind === 'game' ? task.gameId : undefined;
  const isToday = day === rubyDay(state, useNow());
  const isDone = record?.completedBy.includes(person) ?? false;
  const isPartnerDone = record?.completedBy.includes(otherPerson(person)) ?? false;
  // The partner's answer is shown only once the server has the answers of both.
  const isOpen = useSync(({ confirmedState }) => confirmedState.dailyTasks[day]?.completedBy.length === 2);
  // A day that is done or past has nothing left to start, so it begins behind the intro.
  const [started, setStarted] = usePlace(`task of ${day}`, isDone || !isToday);

  // With rubies a game skips the intro: the effect below hands it over, and the sheet draws
  // nothing.
  const handedOver = hasRubies(state) ? gameId : undefined;
  // Were `onGame` itself a dependency of the effect, a parent that passes a new function on each
  // render would open the game again.
  const openGame = useLatest(onGame);
  useEffect(() => {
    if (handedOver) openGame(handedOver, day);
  }, [handedOver, day, openGame]);
  // This return has to stay below the hooks, which React needs to run in the same order on each
  // render.
  if (handedOver) return null;

  // For a game `started` stays as it is, because the game takes the place of this sheet.
  const start = () => {
    dispatch({ type: 'TASK_ENSURE', day });
    if (gameId) onGame(gameId, day);
    else setStarted(true);
  };
  // Once the person is in `completedBy`, `isDone` replaces the form with the saved answer.
  const complete = (answer: string) => {
    dispatch({ type: 'TASK_COMPLETE', day, answer });
    toast('Ответ сохранён.');
  };

  // The order of these cases matters. Confirmed answers of both come before the intro and the
  // date, so they show for a past day too. `isDone` is asked before `isToday`, so a past day that
  // only this person has answered shows the saved answer and not the line about history.
  return (
    <ActivitySheet
      headerTitle="Шаг к близости"
      materialTitle={task.title}
      materialText={task.prompt}
      onClose={onClose}
    >
      {task.kind === 'share' && record && isOpen ? (
        <BothAnswers prompt={task.prompt} answers={record.answers} />
      ) : !started ? (
        <ActivityIntro
          info={catalogue.read(() => taskInfo(task))}
          description={task.prompt}
          onStart={start}
        />
      ) : isDone ? (
        <SavedAnswer answer={record?.answers[person]} waits={!isPartnerDone} onClose={onClose} />
      ) : isToday ? (
        <TaskAnswerForm
          key={person}
          prompt={task.prompt}
          draftKey={`daily-task:${day}`}
          stored={record?.answers[person]}
          onDone={complete}
        />
      ) : (
        <Txt size={15} color={C.muted} style={{ textAlign: 'center' }}>
          Этот шаг остался в истории.
        </Txt>
      )}
    </ActivitySheet>
  );
}
