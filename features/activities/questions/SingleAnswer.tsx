/*
 * Shows one question or task with whatever its state calls for: a field, the replies, a wait, a
 * refused submission, a skip note or a finished scenario. `useSingleAnswer` supplies the session,
 * the draft and the sending, and its result is turned into flags such as `inPanel`, `answering`
 * and `settled` that pick the branch to render. Control comes back through `onAccepted` and
 * `onBonus`, which move the deck on or celebrate. Making a wish of the answer is a side path with
 * its own editor and dispatch.
 */
import { useContext, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { mediaAnswer } from '@/domain/activities/answers';
import { questionCategory } from '@/domain/activities/questionCategories';
import { oneWayInitiativeHint } from '@/domain/activities/questionSteps';
import { voice } from '@/domain/dialogue/dialogueTexts';
import type { Wish } from '@/domain/records/wishes';
import { ActivityAnswerPanel, LOCKED_REPLY_HEIGHT } from '@/features/activities/answers/ActivityAnswerPanel';
import { ActivityBonusCelebration } from '@/features/activities/answers/ActivityBonusCelebration';
import { ActivityResponse } from '@/features/activities/answers/ActivityResponse';
import { ActivitySubmissionFeedback } from '@/features/activities/answers/ActivitySubmissionFeedback';
import { ActivityWaiting } from '@/features/activities/answers/ActivityWaiting';
import { AdultContentConsentSheet } from '@/features/activities/answers/AdultContentConsentSheet';
import { ScenarioCompletion } from '@/features/activities/answers/ScenarioCompletion';
import { OpenAnswers, SkippedNote } from '@/features/activities/answers/SettledAnswers';
import type { DeckCommands } from '@/features/activities/deck/ActivityDeck';
import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { WishEditor } from '@/features/space/wishes/WishEditor';
import { OpenDialogueMessage } from '@/host/tabs/openDialogueMessage';
import { keyboard } from '@/platform/input/keyboard';
import { usePlace } from '@/platform/views/coveringWindows';
import { completedScenario } from '@/store/sessions/sessionAnswers';
import { useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { ActivityInteractionLocked } from '@/ui/activity/activityContexts';
import { usePartnerUpdates } from '@/ui/activity/activityWatches';
import type { CardNavigation } from '@/ui/activity/cardNavigation';
import { Button } from '@/ui/kit/Button';
import { Row } from '@/ui/kit/Row';
import { activityWishDraft } from './activityWishDraft';
import { type Asked, questionMessageId } from './questionSession';
import { useSingleAnswer } from './useSingleAnswer';

type Props = Omit<Asked, 'activityKind'> & {
  activityKind?: Asked['activityKind'];
  initialSessionId?: string;
  controls?: CardNavigation;
  onClose: () => void;
  /** Called when the answer to this card starts a session. */
  onSession?: (id: string) => void;
  /** Whether this card is the one that the person sees. */
  active?: boolean;
  /** Called with true while the card has a session, and with false while it has none. */
  onPlayingChange?: (playing: boolean) => void;
  categoryTitle?: string;
};

const GAP = 8;
/**
 * 44 + 8 = 52: the height reserved for the wish button together with the footer gap next to it. It
 * goes into `extraHeight` of the answer field.
 */
const WISH_BUTTON_HEIGHT = 44 + GAP;

/** A question or a task, and below it the controls to answer it. Each sees the other's answer only after their own. */
export function SingleAnswer(props: Props) {
  const { question, activityKind = 'question', taskId, sessionTitle, taskDay } = props;
  const { controls, onClose, active = true, onPlayingChange } = props;
  const { state, dispatch, toast } = useApp();
  const locked = useContext(ActivityInteractionLocked);
  const openMessage = useContext(OpenDialogueMessage);
  // Filled by the prompt card through `deckCommands`, and null until then, so its users check for
  // it first.
  const deck = useRef<DeckCommands>(null);
  const [celebrating, setCelebrating] = useState(false);
  // The key carries the question's id, so a wish begun on one question isn't taken for that of
  // another.
  const [wish, setWish] = usePlace<Wish | undefined>(`wish of ${question.id}`, undefined);

  const submission = useSingleAnswer(
    { question, activityKind, taskId, sessionTitle, taskDay },
    {
      initialSessionId: props.initialSessionId,
      active,
      onSession: props.onSession,
      // A card that stands alone, or is the last of its row, stays where it is after the answer.
      onAccepted() {
        if (controls?.canNext) deck.current?.go(1);
      },
      // A series that can complete itself takes the bonus entry over. Only without one does this
      // card celebrate, so that the same bonus isn't shown twice.
      onBonus(entryId) {
        if (controls?.completeSeries) controls.completeSeries(true, entryId);
        else setCelebrating(true);
      },
    },
  );
  const { view, sessionId, session, draft, pending, failed, change, beginChange } = submission;
  const { card, oneWay, ownAnswer, skipped, revealed } = view;
  // During a change the replies are emptied, so the old answer doesn't stand beside the field that
  // replaces it.
  const replies = change ? [] : view.replies;
  const isTask = activityKind === 'task';
  // Only questions use the panel. A task, a skip and a refused submission each have a branch of
  // their own further down.
  const inPanel = !isTask && !skipped && !failed;
  // An answer on its way counts as given: `pending` alone hides the field, even before `ownAnswer`
  // is there.
  const answering = change || (!ownAnswer && !pending && !revealed);

  useEffect(() => {
    // A card that isn't active keeps quiet, or it would overwrite what the visible one has
    // reported. `active` is a dependency, so the card reports as soon as it becomes the visible
    // one.
    if (active) onPlayingChange?.(sessionId !== undefined);
  }, [active, sessionId, onPlayingChange]);
  // Watches only while the reader's own answer waits for the partner's. Like the other hooks it
  // has to stay above the returns below, since React needs the same hooks on every render.
  usePartnerUpdates(active && inPanel && Boolean(ownAnswer) && !revealed);

  // A refused submission holds the completion back, because its buttons to retry or to forget are
  // rendered only further down.
  if (isTask && session && completedScenario(session) && !failed) {
    return <ScenarioCompletion session={session} onClose={onClose} active={active} />;
  }
  // Returning here keeps the prompt itself out of the tree, not merely out of sight.
  if (view.adultBlocked) return <AdultContentConsentSheet onClose={onClose} />;

  const messageId = session && questionMessageId(state, session.id, card.id);
  const openChat = messageId && openMessage ? () => openMessage(messageId) : undefined;
  const goOn = () => {
    // With no next card, going on means closing. Otherwise the deck makes the move if it's
    // mounted, and `controls.next` is the fallback.
    if (!controls?.canNext) onClose();
    else if (deck.current) deck.current.go(1);
    else controls.next?.();
  };
  // During a change the draft counts even when it is blank. With "К морю" sent and a single space
  // in the field, `wished` is the space, its trimmed form is empty and the wish button is
  // disabled. Outside a change the given answer comes before the draft.
  const wished = change ? draft.text : (ownAnswer ?? draft.text);
  const editWish = () => {
    const prepared = activityWishDraft(state, card.id, wished);
    if (!prepared) return;
    keyboard.dismiss();
    setWish(prepared);
  };

  // Built once and placed in the panel for a question, or directly in the actions for a task. The
  // key on `ActivityResponse` remounts it when the active person changes, so its inner state
  // doesn't pass from one to the other. Below the field one case applies at a time: keep the old
  // answer during a change, nothing while answering, then done, go on, or the two waiting buttons.
  const footer = (
    <View style={styles.footer}>
      {answering && (
        <ActivityResponse
          key={state.activePerson}
          card={card}
          draftKey={draft.key}
          value={draft.text}
          extraHeight={
            (inPanel && replies.length > 0 ? LOCKED_REPLY_HEIGHT : 0) +
            (question.saveAnswerAsWish ? WISH_BUTTON_HEIGHT : 0)
          }
          onChange={draft.change}
          onSubmit={submission.send}
        />
      )}
      {question.saveAnswerAsWish && (
        <Button
          compact
          title="Добавить в желания"
          icon="star"
          variant="secondary"
          disabled={!active || locked || !wished.trim() || mediaAnswer(wished) !== undefined}
          onPress={editWish}
        />
      )}
      {change ? (
        <Button compact variant="ghost" title="Оставить прежний ответ" onPress={submission.endChange} />
      ) : answering ? null : oneWay ? (
        <Button title="Готово" onPress={onClose} />
      ) : revealed ? (
        <Button title="Дальше" onPress={goOn} />
      ) : (
        <Row style={styles.row}>
          {beginChange && (
            <Button
              title="Изменить ответ"
              variant="secondary"
              disabled={locked}
              onPress={beginChange}
              style={styles.half}
            />
          )}
          <Button
            title="Открыть диалог"
            disabled={!openChat}
            onPress={() => openChat?.()}
            style={styles.half}
          />
        </Row>
      )}
    </View>
  );

  // A question settles here only by being skipped, since its open answers are shown in the panel.
  // A task settles by a skip or by being revealed.
  const settled = !inPanel && !failed && (skipped || revealed);
  // The extra closing button is for a card without `controls`, or for a one-way card with nothing
  // after it. Elsewhere the panel's footer or the deck leads on.
  const closes =
    !inPanel && (revealed || (skipped && !pending)) && (!controls || (oneWay && !controls.canNext));
  // The order of the branches matters. `ActivityWaiting` gets what the others leave: a task whose
  // answer is given or on its way, but not yet revealed, refused or skipped.
  return (
    <>
      <ActivityPromptCard
        deckCommands={deck}
        kindLabel={oneWay ? 'Для партнёра' : isTask ? 'Задание' : undefined}
        title={card.prompt}
        description={oneWay ? oneWayInitiativeHint(state, card) : undefined}
        category={props.categoryTitle ?? (isTask ? 'Задание' : questionCategory(question.category)?.title)}
        hideCategory={Boolean(taskDay)}
        fit={oneWay || !settled}
      />
      {settled && skipped ? (
        <SkippedNote
          note={isTask ? 'Задание пропущено. Ответы остаются скрытыми.' : voice.singleQuestionSkipped}
          ownAnswer={ownAnswer}
          card={card}
          active={active}
        />
      ) : settled ? (
        <OpenAnswers answers={session?.answers[card.id]} card={card} active={active} />
      ) : inPanel || failed || answering ? (
        <ActivityActions fullWidth>
          {inPanel ? (
            <ActivityAnswerPanel
              replies={replies}
              waiting={change ? undefined : submission.waiting}
              card={card}
              footer={footer}
              active={active}
            />
          ) : failed ? (
            <ActivitySubmissionFeedback
              phase="refused"
              target={failed}
              card={card}
              onRetry={submission.retry}
              onForget={submission.forget}
            />
          ) : (
            footer
          )}
        </ActivityActions>
      ) : (
        <ActivityWaiting
          message={submission.waiting}
          active={active}
          daily={Boolean(taskDay)}
          onClose={onClose}
          onChat={openChat}
        />
      )}
      {closes && (
        <ActivityActions fullWidth order={1}>
          <Button title="Готово" onPress={onClose} />
        </ActivityActions>
      )}
      {wish && (
        <WishEditor
          initial={wish}
          onSave={(saved, edit) => {
            dispatch({ type: 'WISH_SAVE', wish: saved, edit });
            // Clearing `wish` is what closes the editor, as it is rendered only while one is set.
            // Cancelling does the same without the dispatch.
            setWish(undefined);
            toast('Желание сохранено.');
          }}
          onClose={() => setWish(undefined)}
        />
      )}
      <ActivityBonusCelebration visible={celebrating} onContinue={() => setCelebrating(false)} />
    </>
  );
}

/**
 * The footer has to keep `GAP` as its spacing, because `WISH_BUTTON_HEIGHT` counts on it.
 */
const styles = StyleSheet.create({
  footer: { gap: GAP },
  row: { gap: GAP },
  half: { flex: 1, paddingHorizontal: 12 },
});
