import { useLayoutEffect } from 'react';
import type { MaterialCard } from '@/domain/catalogue/types';
import { questionDraftKey, sessionDraftKey } from '@/domain/recommendation/questionPool';
import {
  clearAnswerDraft,
  drawingDraftKey,
  moveAnswerDraft,
} from '@/features/activities/answers/answerDrafts';
import { useLatest } from '@/platform/running/useLatest';
import { useActivityDraft, useApp, useDeviceValue } from '@/store/storeContext';

/**
 * The unfinished answer to one card. It is stored under the question until there is a session, and is then moved to the
 * session. If it stayed under the question, it would fill the field when the question comes up again.
 *
 * @param questionId the question under which the draft was begun
 * @param answerable whether the person has yet to answer
 */
export function useQuestionDraft(
  card: MaterialCard,
  questionId: string,
  sessionId: string | undefined,
  answerable: boolean,
) {
  const app = useApp();
  const person = app.state.activePerson;
  const questionKey = questionDraftKey({ ...card, id: questionId });
  const key = sessionId ? sessionDraftKey(sessionId, card.id) : questionKey;
  const typedEarly = useActivityDraft(questionKey);
  const drawnEarly = useDeviceValue(app.deviceValues, drawingDraftKey(questionKey));
  const typed = useActivityDraft(key);

  const moveInto = (session: string, text: string) =>
    moveAnswerDraft(app, questionKey, sessionDraftKey(session, card.id), person, text);

  // The partner may start the session while this person is still writing. The draft is then moved to the session.
  const overtaken = sessionId !== undefined && answerable && Boolean(typedEarly || drawnEarly);
  const text = overtaken ? typed || typedEarly : typed;
  const follow = useLatest(() => sessionId && moveInto(sessionId, text));
  useLayoutEffect(() => {
    if (overtaken) follow();
  }, [overtaken, follow]);

  return {
    key,
    text,
    moveInto,
    change: (next: string) => app.dispatch({ type: 'QUESTION_DRAFT', key, person, text: next }),
    clear() {
      clearAnswerDraft(app, key, person, card.drawing);
      if (key !== questionKey) clearAnswerDraft(app, questionKey, person, card.drawing);
    },
  };
}
