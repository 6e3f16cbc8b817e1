import { useContext, useEffect, useRef, useState } from 'react';
import { useHasPartner } from '@/cloud/account/useAccount';
import { isAdultSession } from '@/domain/activities/adultSubjects';
import { mediaAnswer } from '@/domain/activities/answers';
import { serverNow } from '@/domain/base/clocks';
import { withAdultNote } from '@/domain/pair/adultContent';
import { asWordWithin, memberName, otherPerson } from '@/domain/pair/persons';
import {
  bothMessage,
  savingMessage,
  useActivitySubmission,
} from '@/features/activities/answers/useActivitySubmission';
import { keyboard } from '@/platform/input/keyboard';
import { useNow } from '@/platform/running/useNow';
import { usePlace } from '@/platform/views/coveringWindows';
import { answerMoment } from '@/store/sessions/answerSession';
import { arrivedIn } from '@/store/sessions/arrivedAnswer';
import { useApp } from '@/store/storeContext';
import { ActivityInteractionLocked } from '@/ui/activity/activityContexts';
import { sentOnceConnected, useSync } from '@/ui/sync/syncContext';
import { ActivityTripletContext } from './activityTripletContext';
import { watchDailyBonus } from './dailyBonus';
import {
  type Asked,
  asTaskOfDay,
  followedSessionId,
  newQuestionSession,
  newQuestionSessionId,
  questionSession,
} from './questionSession';
import { acceptsAnswer, questionView } from './questionView';
import { useQuestionDraft } from './useQuestionDraft';
import { useResumable } from './useResumable';

type Options = {
  initialSessionId?: string;
  active: boolean;
  /** Called when the answer shows on this device. The server may not have it yet. */
  onAccepted: () => void;
  /** Called when the answer has earned the bonus of the day. */
  onBonus: (pointEntryId: string) => void;
  onSession?: (id: string) => void;
};

/** What happens with one card, from the draft of an answer until both partners see the answers. */
export function useSingleAnswer(shown: Asked, options: Options) {
  const { state, dispatch } = useApp();
  const sync = useSync();
  const { confirmedState } = sync;
  const person = state.activePerson;
  const now = useNow();

  const triplet = useContext(ActivityTripletContext);
  const resumable = useResumable();
  const hasPartner = useHasPartner();
  const asked = asTaskOfDay(state, shown, now);
  const [chosenId, setChosenId] = useState(
    () =>
      triplet?.sessionIdFor(asked.question.id) ??
      options.initialSessionId ??
      questionSession(resumable, asked, now)?.id,
  );
  const sessionId = followedSessionId(state, chosenId, () => questionSession(resumable, asked, now));
  // From now on the card stays with this session, unless the person's answer was stored in another one.
  useEffect(() => setChosenId(sessionId), [sessionId]);
  const session = state.scenarioSessions.find(({ id }) => id === sessionId);

  const view = questionView(state, asked, session, now);
  const { card, ownAnswer, oneWay, revealed } = view;
  const { question } = asked;
  const draft = useQuestionDraft({ ...question, ...card }, question.id, session?.id, view.answerable);

  const earnedBonus = useRef<ReturnType<typeof watchDailyBonus>>(null);
  const submission = useActivitySubmission({
    active: options.active,
    locked: useContext(ActivityInteractionLocked),
    acceptedMessage: oneWay ? 'Действие выполнено' : revealed ? bothMessage : savingMessage,
    given:
      session && ownAnswer
        ? { sessionId: session.id, cardId: card.id, person, answer: ownAnswer }
        : undefined,
    onAccepted: options.onAccepted,
    onSaved(target) {
      const entryId = earnedBonus.current?.(confirmedState, target.person);
      if (entryId) options.onBonus(entryId);
      draft.clear();
      setChosenId(arrivedIn(confirmedState, target)?.id ?? target.sessionId);
    },
  });
  const { pending, phase, forget } = submission;

  const [wantsChange, setWantsChange] = usePlace(`change of ${question.id}`, false);
  const change = wantsChange && view.changeable && !pending;
  const beginChange = () => {
    // The field begins with the draft of an earlier change that wasn't sent, or else with the present answer. If that
    // is a photo, the field begins empty, and the person takes a new one.
    const begun = [draft.text, ownAnswer].find((text) => text && !mediaAnswer(text));
    draft.change(begun ?? '');
    setWantsChange(true);
  };
  const endChange = () => {
    draft.clear();
    setWantsChange(false);
  };

  const send = (text: string) => {
    const answer = text.trim();
    if (pending || (ownAnswer && !change) || !acceptsAnswer(view, answer)) return;
    if (answer === ownAnswer) return endChange();
    const id = sessionId ?? newQuestionSessionId(state, asked, serverNow(), hasPartner);
    if (!submission.begin({ sessionId: id, cardId: card.id, person, answer })) return;
    earnedBonus.current = watchDailyBonus(state, confirmedState);
    keyboard.dismiss();
    if (!session) {
      draft.moveInto(id, answer);
      dispatch({ type: 'SCENARIO_START', session: newQuestionSession(state, asked, id, serverNow()) });
      setChosenId(id);
      options.onSession?.(id);
    }
    const first = !session?.answers[card.id]?.[otherPerson(person)];
    const changes = change && session && { change, givenAt: answerMoment(session, card.id, person) };
    const knows = { ...changes, ...(first && { first }) };
    dispatch({ type: 'SCENARIO_ANSWER', id, cardId: card.id, person, answer, ...knows });
    setWantsChange(false);
  };

  let waiting: string | undefined;
  if (!revealed && phase === 'saving') waiting = savingMessage;
  else if (!revealed && phase === 'waiting') waiting = sentOnceConnected;
  else if (!revealed && !oneWay && phase === 'saved') {
    const partner = memberName(state, otherPerson(person));
    waiting = withAdultNote(
      card.answerFormat === 'action'
        ? asWordWithin(`Ждём, когда это отметит и ${partner}`)
        : `${partner} увидит твой ответ, когда напишет свой`,
      session !== undefined && isAdultSession(state, session),
    );
  }

  return {
    view,
    sessionId,
    session,
    draft,
    pending,
    /** The answer that the server has refused. Undefined once both partners see the answers. */
    failed: revealed ? undefined : submission.failed,
    waiting,
    /** Whether the person is changing their answer, which still waits for the partner's. */
    change,
    beginChange: view.changeable && !pending ? beginChange : undefined,
    endChange,
    send,
    retry: submission.retry,
    forget,
  };
}
