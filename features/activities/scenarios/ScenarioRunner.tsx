import { useLayoutEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { isAdultSession } from '@/domain/activities/adultSubjects';
import { validActivityAnswer } from '@/domain/activities/answers';
import { voice } from '@/domain/dialogue/dialogueTexts';
import { withAdultNote } from '@/domain/pair/adultContent';
import { otherPerson } from '@/domain/pair/persons';
import { sessionDraftKey } from '@/domain/recommendation/questionPool';
import { ActivityResponse } from '@/features/activities/answers/ActivityResponse';
import { ActivitySubmissionFeedback } from '@/features/activities/answers/ActivitySubmissionFeedback';
import { ActivityWaiting, WAITING } from '@/features/activities/answers/ActivityWaiting';
import { clearAnswerDraft } from '@/features/activities/answers/answerDrafts';
import { ScenarioCompletion } from '@/features/activities/answers/ScenarioCompletion';
import { OpenAnswers, SkippedNote } from '@/features/activities/answers/SettledAnswers';
import { savingMessage, useActivitySubmission } from '@/features/activities/answers/useActivitySubmission';
import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { keyboard } from '@/platform/input/keyboard';
import { useLatest } from '@/platform/running/useLatest';
import { completedScenario } from '@/store/sessions/sessionAnswers';
import { useActivityDraft, useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import { EmptyScreen } from '@/ui/kit/EmptyScreen';
import { Txt } from '@/ui/kit/Txt';
import type { Fate } from '@/ui/sync/fate';
import { sentOnceConnected } from '@/ui/sync/syncContext';
import { C } from '@/ui/tokens';
import { AgreementWording } from './AgreementWording';
import { scenarioStep } from './scenarioStep';
import { useIsAhead } from './useIsAhead';

type Props = {
  /** The id of the session. */
  id: string;
  /** The card to show first, say the one that a notification was about. */
  requestedStep?: string;
  onClose: () => void;
  /** Called when another card or the end is shown, so that the parent can scroll to the top. */
  onStep?: () => void;
  category?: string;
  /** Whether this is the page that the person sees. */
  active?: boolean;
};

/** Shown to a person who has answered, as long as the server doesn't have the answer. */
const unsent: Partial<Record<Fate, string>> = { saving: savingMessage, waiting: sentOnceConnected };

const NOT_AGREED =
  'Вы пока не договорились. Действие не начиналось; к нему можно вернуться в новом сценарии.';

/** A session for two, step by step. Each sees the other's answer only after their own. */
export function ScenarioRunner({ id, requestedStep, onClose, onStep, category, active = true }: Props) {
  const worded = useGenderText();
  const app = useApp();
  const { state, dispatch } = app;
  const person = state.activePerson;
  const [viewed, setViewed] = useState(requestedStep);
  const session = state.scenarioSessions.find((each) => each.id === id);
  const early = useIsAhead(session?.revealAt);
  const step = session && scenarioStep(session, viewed, person, early);
  const cardId = step?.card.id ?? '';

  const draftKey = sessionDraftKey(id, cardId);
  const draft = useActivityDraft(draftKey);
  const submission = useActivitySubmission({
    active,
    acceptedMessage: 'Ответ принят',
    given: step?.ownAnswer ? { sessionId: id, cardId, person, answer: step.ownAnswer } : undefined,
    // There is nothing to do, but `useActivitySubmission` needs the callback: without it, the person isn't told of a
    // failure while another page shows.
    onAccepted() {},
    onSaved(saved) {
      const isShown = active && saved.person === person && saved.cardId === cardId;
      if (isShown) clearAnswerDraft(app, draftKey, person, step?.card.drawing);
    },
  });
  const { pending, phase, failed, begin, retry, forget } = submission;

  const shown = [cardId, person, session?.endedAt].join(':');
  const tellStep = useLatest((_shown: string) => onStep?.());
  useLayoutEffect(() => {
    tellStep(shown);
  }, [shown, tellStep]);

  if (!session || !step) return <EmptyScreen note="Эта сессия недоступна." />;
  if (completedScenario(session) && !failed) {
    return <ScenarioCompletion session={session} onClose={onClose} active={active} />;
  }

  const { card, ownAnswer, skipped, revealed } = step;
  const proposal = card.agreement ? session.agreementProposal : undefined;
  const write = (text: string) => dispatch({ type: 'QUESTION_DRAFT', key: draftKey, person, text });
  if (card.agreement && !proposal) {
    const propose = (text: string) => {
      keyboard.dismiss();
      dispatch({ type: 'SCENARIO_PROPOSE', id, cardId, person, text });
      write('');
    };
    return (
      <AgreementWording
        {...{ session, step, person, category, active, onClose }}
        value={draft}
        onChange={write}
        onSubmit={propose}
      />
    );
  }

  const send = (given: string) => {
    // The store trims answers. `useActivitySubmission` recognises the stored answer only if `begin` got the same text.
    const answer = given.trim();
    if (!validActivityAnswer(card, answer, session)) return;
    keyboard.dismiss();
    if (!begin({ sessionId: id, cardId, person, answer })) return;
    const confirms = proposal && { proposalRevision: proposal.revision };
    const first = !session.answers[cardId]?.[otherPerson(person)];
    dispatch({ type: 'SCENARIO_ANSWER', id, cardId, person, answer, ...(first && { first }), ...confirms });
  };
  const goOn = () => {
    if (step.isCurrent) dispatch({ type: 'SCENARIO_NEXT', id, cardId });
    setViewed(undefined);
  };

  return (
    <>
      <ActivityPromptCard
        kindLabel="Сценарий"
        category={category}
        progress={step.progress}
        title={proposal?.text ?? card.prompt}
        literal={card.agreement}
        description={step.description}
        fit={Boolean(failed) || !(revealed || skipped)}
      />
      {failed ? (
        <ActivityActions fullWidth order={-10}>
          <ActivitySubmissionFeedback
            phase="refused"
            target={failed}
            card={card}
            onRetry={retry}
            onForget={forget}
          />
        </ActivityActions>
      ) : skipped ? (
        <SkippedNote note={voice.singleQuestionSkipped} ownAnswer={ownAnswer} card={card} active={active} />
      ) : revealed ? (
        <>
          <OpenAnswers
            answers={session.answers[cardId]}
            note={session.agreementDeclinedAt === undefined ? undefined : NOT_AGREED}
            card={card}
            active={active}
          />
          <ActivityActions fullWidth>
            {step.isCurrent && session.endedAt ? (
              <Button title="Готово" onPress={onClose} />
            ) : (
              <Button title={step.isCurrent ? 'Дальше' : 'Продолжить сценарий'} onPress={goOn} />
            )}
          </ActivityActions>
        </>
      ) : ownAnswer || pending?.cardId === cardId ? (
        <ActivityWaiting
          message={
            unsent[phase ?? 'saved'] ??
            withAdultNote(worded(step.waiting) ?? WAITING, isAdultSession(state, session))
          }
          active={active}
          onClose={onClose}
        />
      ) : (
        <ActivityActions fullWidth order={-10}>
          {step.takesAnswers ? (
            <ActivityResponse
              key={`${cardId}:${person}`}
              draftKey={draftKey}
              card={card}
              session={session}
              value={draft}
              onChange={write}
              onSubmit={send}
            />
          ) : (
            <Note text="Этот шаг ещё не открыт." />
          )}
        </ActivityActions>
      )}
    </>
  );
}

function Note({ text }: { text: string }) {
  return (
    <Txt color={C.muted} style={styles.note}>
      {text}
    </Txt>
  );
}

const styles = StyleSheet.create({
  note: { paddingVertical: 14, textAlign: 'center' },
});
