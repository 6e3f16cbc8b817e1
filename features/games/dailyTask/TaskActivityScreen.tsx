/*
 * Plays one fixed task: first its intro, then a card with a single answer. `SingleAnswer` reports
 * the session that it works with, and the screen looks up in the store when that session ended, to
 * give the sheet a new transition key. An id that the catalogue doesn't have leads to the page for
 * an unavailable activity.
 */
import { useEffect, useState } from 'react';
import { dailyTaskCatalog } from '@/domain/activities/dailyTasks';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { SingleAnswer } from '@/features/activities/questions/SingleAnswer';
import { ActivityIntro } from '@/features/games/common/ActivityIntro';
import type { GameScreenProps } from '@/features/games/common/gameScreenProps';
import { UnavailableActivity } from '@/features/games/common/UnavailableActivity';
import { usePlace } from '@/platform/views/coveringWindows';
import { useApp } from '@/store/storeContext';
import { ActivityActionScope } from '@/ui/activity/activityScopes';
import { taskInfo } from './taskInfo';

type Props = Omit<GameScreenProps, 'stepId' | 'taskDay' | 'contextCollectionId'>;

/** A task from `dailyTaskCatalog` that was opened by itself, and not as the task of a day. Its session has one card. */
export function TaskActivityScreen(props: Props) {
  const { id, onClose, browsing, active = true, onPlayingChange, categoryTitle } = props;
  const { state } = useApp();
  // Whoever comes with a session has started before, so the intro is left out.
  const [started, setStarted] = usePlace(`task ${id}`, Boolean(props.sessionId));
  // Follows the session that `SingleAnswer` reports. The card itself still gets the id from the
  // props as its initial one.
  const [sessionId, setSessionId] = useState(props.sessionId);
  // Reports `started` on mounting and after each change, so a fresh task gives false and then
  // true. A screen that isn't active stays silent, and reports its current value once it becomes
  // active.
  useEffect(() => {
    if (active) onPlayingChange?.(started);
  }, [active, started, onPlayingChange]);

  // Looked up below the hooks, since an unknown id returns early.
  const task = dailyTaskCatalog.find((each) => each.id === id);
  if (!task) return <UnavailableActivity onClose={onClose} />;

  const { title, prompt } = task;
  // Undefined both without a session and while it is still going on. The transition key thus goes
  // from "false:undefined" to "true:undefined" on starting, and changes once more when the session
  // ends.
  const endedAt = state.scenarioSessions.find((session) => session.id === sessionId)?.endedAt;
  return (
    <ActivitySheet
      activityTransitionKey={`${started}:${endedAt}`}
      materialTitle={title}
      materialText={prompt}
      navigation={browsing}
      onClose={onClose}
    >
      {started ? (
        <ActivityActionScope active={active}>
          <SingleAnswer
            activityKind="task"
            taskId={id}
            sessionTitle={title}
            question={{ id: `task-card:${id}`, prompt, category: 'care', sourceGameId: `task:${id}` }}
            initialSessionId={props.sessionId}
            controls={browsing}
            active={active}
            categoryTitle={categoryTitle}
            onSession={setSessionId}
            onClose={onClose}
          />
        </ActivityActionScope>
      ) : (
        <ActivityIntro
          info={taskInfo(task)}
          category={categoryTitle}
          description={prompt}
          onStart={() => setStarted(true)}
        />
      )}
    </ActivitySheet>
  );
}
