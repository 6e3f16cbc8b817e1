import { useLayoutEffect, useRef, useState } from 'react';
import type { ActivityInfo } from '@/domain/activities/builtInGames';
import { serverNow } from '@/domain/base/clocks';
import type { PairState, Person } from '@/domain/records/pairState';
import { useResumable } from '@/features/activities/questions/useResumable';
import type { GameScreenProps } from '@/features/games/common/gameScreenProps';
import { keyboard } from '@/platform/input/keyboard';
import { useLatest } from '@/platform/running/useLatest';
import { speech } from '@/platform/sound/speech';
import { usePlace } from '@/platform/views/coveringWindows';
import { isQuestionScenario, scenarioCards } from '@/store/games/scenarioCards';
import { nextSessionId } from '@/store/sessions/beginnings';
import { useApp } from '@/store/storeContext';
import type { GameOutcome } from './gameBody';
import { sessionToResume } from './legacyGame';

/** `history` is the history of points at the moment when the game ended. Later entries are what the game has earned. */
type Result = GameOutcome & { summary: string; history: PairState['pointHistory']; person: Person };

/** One run of a game, from its intro to its result. It starts once and finishes once. */
export function useLegacyRun({ title }: ActivityInfo, request: GameScreenProps) {
  const { id, taskDay, browsing } = request;
  const { state, dispatch } = useApp();
  const resumable = useResumable();
  const [sessionId, setSessionId] = usePlace(
    `session of ${id}`,
    () => sessionToResume(resumable, request)?.id,
  );
  const [playing, setPlaying] = usePlace(`playing ${id}`, sessionId !== undefined && !browsing);
  const [result, setResult] = usePlace<Result | undefined>(`result of ${id}`, undefined);
  const announced = useRef(playing || sessionId !== undefined);
  const finished = useRef(result !== undefined);
  const day = taskDay && { taskDay };

  const start = useLatest(() => {
    setPlaying(true);
    if (announced.current) return;
    announced.current = true;
    if (!isQuestionScenario(state, id)) return dispatch({ type: 'ACTIVITY_START', kind: 'game', id, title });
    // If the partner has started a session while the intro was open, this person joins it. In two separate sessions,
    // the partners would wait for each other's answers for ever.
    const begun = sessionToResume(resumable, request);
    if (begun) return setSessionId(begun.id);
    const cards = scenarioCards(state, id);
    const subject = taskDay ? ([taskDay, id] as const) : ([id] as const);
    const session = {
      id: nextSessionId(state.scenarioSessions, 'game', ...subject),
      gameId: id,
      title,
      cards,
      index: 0,
      answers: {},
      createdAt: serverNow(),
      ...day,
    };
    dispatch({ type: 'SCENARIO_START', session });
    setSessionId(session.id);
  });

  const [startsAtOnce] = useState(Boolean(taskDay));
  useLayoutEffect(() => {
    if (startsAtOnce) start();
  }, [startsAtOnce, start]);

  const finish = (outcome: GameOutcome) => {
    if (finished.current) return;
    finished.current = true;
    keyboard.dismiss();
    speech.stop();
    const summary = outcome.summary ?? 'Все шаги задания пройдены.';
    setResult({ ...outcome, summary, history: state.pointHistory, person: state.activePerson });
    dispatch({ type: 'GAME_COMPLETE', id, ...day });
    if (taskDay) dispatch({ type: 'TASK_COMPLETE', day: taskDay, gameId: id });
  };

  const stage = result ? 'finished' : playing ? 'playing' : 'intro';
  return { stage, started: playing || sessionId !== undefined, sessionId, result, start, finish } as const;
}
