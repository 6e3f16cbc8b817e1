/*
 * Shows the actions for one message in a sheet that switches between four views: the menu, the
 * copy fallback, the question before deleting, and forwarding. An action that changes the dialogue
 * is dispatched to the store, and its notice waits until the sheet has gone, so nearly every way
 * out runs through one closing helper that fires once. Deleting takes two steps: the deletion is
 * first tried on the reducer without being dispatched, and the wording of the question comes from
 * comparing that result with the current state. Delivery data from the sync layer decides whether
 * a refusal is shown and whether the partner is mentioned.
 */
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useHasPartner } from '@/cloud/account/useAccount';
import { useGenderText } from '@/cloud/account/useGenderText';
import { shareChatFile } from '@/cloud/media/deviceMedia';
import { isHopeless } from '@/cloud/outbox/outboxItems';
import { fieldsOf } from '@/domain/base/shapes';
import { notificationVersion } from '@/domain/dialogue/dialogueEvents';
import { messageOf } from '@/domain/dialogue/messages';
import { authorName, memberName, otherPerson } from '@/domain/pair/persons';
import { sessionDraftKey } from '@/domain/recommendation/questionPool';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { isMomentMessage } from '@/domain/space/memories';
import { clearAnswerDraft } from '@/features/activities/answers/answerDrafts';
import { useMessageWording } from '@/features/dialogue/bubbles/useMessageWording';
import { attachmentCopyText } from '@/features/dialogue/composer/attachmentRules';
import { voiceFile } from '@/media/voice/voiceFiles';
import { haptic } from '@/platform/input/haptic';
import { copyText } from '@/platform/outside/clipboard';
import { shareText } from '@/platform/outside/shareText';
import { useLatest } from '@/platform/running/useLatest';
import type { ActionOf, AnswerPlace } from '@/store/actions';
import { reduceDialogue } from '@/store/dialogue/dialogueReducer';
import { forwardMessage, systemQuoteTitle } from '@/store/dialogue/messageQuotes';
import { messagePreview, messageText } from '@/store/dialogue/messageTexts';
import { reactionEmojis } from '@/store/dialogue/reactions';
import { canReadMessage } from '@/store/dialogue/visibleMessages';
import { timeNow, uid } from '@/store/newIds';
import { noteShareText } from '@/store/notes/noteOperations';
import { sharedNoteDocument, sharedNoteView } from '@/store/notes/sharedNotes';
import { answerMoment } from '@/store/sessions/answerSession';
import { answerBehind, type GivenAnswer } from '@/store/sessions/takenBack';
import { useApp } from '@/store/storeContext';
import type { IconName } from '@/ui/icons/Icon';
import { Button } from '@/ui/kit/Button';
import { areaStyle, GlassInput } from '@/ui/kit/GlassInput';
import { SheetActionButton } from '@/ui/kit/SheetActionButton';
import { ROW_REACH, sheetRows } from '@/ui/kit/sheetRow';
import { Txt } from '@/ui/kit/Txt';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { deleting, notDeleted, pinning, sending, unpinning } from '@/ui/sync/fate';
import { refusalReason } from '@/ui/sync/refusal';
import { deliveryOf, useSync } from '@/ui/sync/syncContext';
import { useSentNotice } from '@/ui/sync/useSentNotice';
import { C } from '@/ui/tokens';
import { MessageActionPanel } from './MessageActionPanel';
import { hasMedia } from './messageSides';
import { ReactionChoice } from './ReactionChoice';
import { whatStaysOf } from './whatStaysOf';

/**
 * Without a `message` nothing is drawn. The callbacks come at different moments: `onSent` runs as
 * soon as the forwarded copy is dispatched, while `onReply` and `onSaveMoment` wait until the
 * panel has gone.
 */
type Props = {
  message?: ChatMessage;
  onClose: () => void;
  onReply: (message: ChatMessage) => void;
  /** Called when the person has forwarded the message into the dialogue. */
  onSent: () => void;
  onSaveMoment: (message: ChatMessage) => void;
  /** Whether the finger that has opened the panel is still down. */
  gestureActive?: boolean;
};

/**
 * The keys double as the names of the views, since the type of `view` is taken from them. A new
 * view therefore needs a title here before it can be set.
 */
const titles = {
  menu: 'Сообщение',
  copy: 'Скопировать текст',
  delete: 'Удалить сообщение?',
  forward: 'Переслать',
};

/** The panel with all that can be done with a message. Every message gets a new panel, which begins at the menu. */
export function MessageActions({ message, ...props }: Props) {
  // The `key` makes React mount a fresh component when the id changes, which resets the view, the
  // noted answer and the `leaving` flag. A new object with the same id keeps all of them.
  return message ? <OpenActions key={message.id} {...props} message={message} /> : null;
}

function OpenActions({
  message,
  onClose,
  onReply,
  onSent,
  onSaveMoment,
  gestureActive,
}: Props & { message: ChatMessage }) {
  const { state, dispatch, deviceValues, toast } = useApp();
  const retry = useSync((sync) => sync.retry);
  const refusal = useSync((sync) => deliveryOf(sync, message.id)?.error);
  // Kept as the very object from the delivery, because `sendAgain` finds it by identity. While it
  // is there, the message also counts as not yet with the partner.
  const sent = useSync((sync) => deliveryOf(sync, message.id)?.action);
  const hasPartner = useHasPartner();
  const [view, setView] = useState<keyof typeof titles>('menu');
  const sheet = useRef<SheetCloseHandle>(null);
  // A ref and not state, since it must already hold when a second tap arrives before the next
  // render.
  const leaving = useRef(false);
  const { id, from, pinnedAt, sharedNote } = message;
  const reader = state.activePerson;
  // The answer that is taken back when the person deletes this message, if there is one. It is noted when they are told
  // of it. If the partner answers after that, the deletion has no effect, and both answers stay.
  const [withdraws, setWithdraws] = useState<AnswerPlace>();
  // The initializer runs only once, so this stays the version that was there when the panel
  // opened, even if the message changes while the panel is open. The deletion carries it when no
  // answer is taken back.
  const [seen] = useState(() => notificationVersion(message));
  const wordingOf = useMessageWording();
  const tellSent = useSentNotice();
  const worded = useGenderText();
  const text = wordingOf(message, messageText(state, message));
  // The text of a shared note is only its title.
  const words = sharedNote ? noteShareText(sharedNoteDocument(sharedNoteView(state, sharedNote), id)) : text;
  // Used for the clipboard, for sharing and in the copy view. If it is empty, the menu has no copy
  // row, and forwarding offers other apps only when there is a file.
  const copied = attachmentCopyText({ ...message, text: words });

  /**
   * Closes the panel: `now` runs at once, and `after` when the panel has gone. Works only once, since a second tap on
   * the closing panel would take a reaction back or forward the message twice.
   */
  const closeWith = ({ now, after }: { now?: () => void; after?: () => void }) => {
    // If the sheet handle isn't there, nothing runs, not even `now`, and the flag stays unset, so
    // a later tap can still work. The flag is set before `now`, so that nothing `now` sets off can
    // start a second closing.
    if (leaving.current || !sheet.current) return;
    leaving.current = true;
    now?.();
    sheet.current.dismiss(after);
  };
  // If the panel is already closing through `closeWith`, the notice is dropped together with
  // `now`. This matters for copying and sharing, whose results come in later.
  const closeAndTell = (notice: string, now?: () => void) => closeWith({ now, after: () => toast(notice) });

  const sendAgain = () => {
    // The filter picks out this message's action alone, so other waiting actions aren't retried
    // with it. A rejection is swallowed here, as it would otherwise go unhandled.
    retry((action) => action === sent).catch(() => {});
  };
  const react = (emoji: string) => {
    haptic();
    closeWith({ now: () => dispatch({ type: 'MESSAGE_REACT', id, emoji }) });
  };
  const copy = async () => {
    // The panel stays open until the clipboard has answered. If copying fails, the view changes to
    // a read-only field from which the text can be selected by hand.
    if (await copyText(copied)) closeAndTell('Сообщение скопировано.');
    else setView('copy');
  };
  // The partner doesn't have a message that still waits to be sent, nor this person's reminders. As it shows, a message
  // may lack the fields that tell.
  const stored = messageOf(state, id) ?? message;
  // Asks whether the partner can read the message by putting them in as the active person in a
  // shallow copy of the state. The result only chooses the wording of the pin notice and of the
  // deletion question.
  const isOfBoth =
    hasPartner && !sent && canReadMessage({ ...state, activePerson: otherPerson(reader) }, stored);
  // Both callbacks keep the `pinnedAt` of the render in which the row was tapped. So although
  // `now` has already switched the pin, `after` still picks the notice by the earlier value: a
  // message that was pinned gets the one about unpinning.
  const pin = () =>
    closeWith({
      now: () => dispatch({ type: 'MESSAGE_PIN', id, on: !pinnedAt }),
      after: () =>
        pinnedAt
          ? tellSent(unpinning(id), 'Сообщение откреплено.')
          : tellSent(pinning(id), isOfBoth ? 'Закреплено для вас двоих.' : 'Сообщение закреплено.'),
    });
  // Carries either the answer to take back or the version seen, never both. The trial run and the
  // real dispatch use the same object, so the question describes the deletion that would be sent.
  const deletion = { type: 'MESSAGE_DELETE', id, ...(withdraws ? { withdraws } : { seen }) } as const;
  // To find out what the deletion does, it is tried on a copy of the state.
  const after = view === 'delete' && reduceDialogue(state, deletion);
  // Worked out anew with each render while the question is open, so the text follows changes that
  // arrive meanwhile. In the other views `after` is false, and so is this.
  const stays = after && whatStaysOf(after, message, { hasPartner, isRefused: isHopeless(refusal) });
  // Both setters run in one event handler, so React renders them together, and the first trial
  // already knows which answer is taken back.
  const askToDelete = () => {
    const given = answerBehind(state, message);
    setWithdraws(given && placeOf(given));
    setView('delete');
  };
  // Runs only after the sheet has gone, as the `after` of `closeWith`. The deletion is dispatched
  // first, then the leftover draft is cleared, and the notice comes last.
  const remove = useLatest(() => {
    dispatch(deletion);
    if (withdraws) {
      // The device may still have the draft of the deleted answer. It would stand in the field when the question is
      // opened again.
      const draft = sessionDraftKey(withdraws.id, withdraws.cardId);
      clearAnswerDraft({ dispatch, deviceValues }, draft, reader, true);
    }
    const overtaken = withdraws ? 'Ответы уже открылись, и сообщение осталось.' : notDeleted;
    // If the message is still there in the trial result, the deletion changes nothing for it, and
    // the person is told so at once. Otherwise the same wording goes along with the deletion
    // notice as `overtaken`.
    if (after && messageOf(after, id)) toast(overtaken);
    else tellSent({ ...deleting(deletion), overtaken }, 'Сообщение удалено.');
  });
  // The copy is made once, before closing, because its new id is needed twice: in the dispatched
  // message and in the notice that follows its delivery. Inside this function `copy` hides the
  // outer function of that name.
  const forward = () => {
    const copy = forwardMessage(state, message, reader, uid(), timeNow());
    closeWith({
      now: () => {
        dispatch({ type: 'MESSAGE', message: copy });
        onSent();
      },
      after: () => tellSent(sending(copy.id), 'Сообщение переслано в диалог.'),
    });
  };
  // An attached file comes before a voice recording. With neither, `external` shares the text, and
  // for a message with media the button then says that only the text goes out.
  const file = message.file ?? (message.voice && voiceFile(message.voice));
  const external = () =>
    (file ? shareChatFile(file) : shareText(copied)).then(
      (outcome) => {
        // Text that ended up on the clipboard gets a notice. If the person declined, the panel
        // stays open for another choice, and any other outcome closes it silently.
        if (outcome === 'copied') closeAndTell('Сообщение скопировано.');
        else if (outcome !== 'declined') closeWith({});
      },
      (error) => {
        // An `AbortError` is how the Web Share API reports that the person dismissed the dialog,
        // so it isn't shown as a failure.
        if (fieldsOf(error).name !== 'AbortError') toast('Не удалось открыть отправку. Попробуй ещё раз.');
      },
    );
  const toMenu = () => setView('menu');

  // The deletion question is drawn when `after` exists, not by the name of the view, so
  // `whatElseGoes` always has a state to compare with.
  return (
    <MessageActionPanel
      visible
      title={titles[view]}
      interactive={!gestureActive}
      onClose={onClose}
      closeHandle={sheet}
    >
      <View style={styles.head}>
        <Txt size={11} weight="semi" color={C.sageDark}>
          {from === 'system' ? 'Активность' : authorName(state, from)}
        </Txt>
        <Txt selectable lines={4}>
          {messagePreview({
            ...message,
            text: from === 'system' ? wordingOf(message, systemQuoteTitle(state, message)) : text,
          })}
        </Txt>
      </View>
      {view === 'menu' && (
        <>
          {refusal && (
            <>
              <Note text={`Не отправлено. ${refusalReason(refusal)}.`} />
              <Action
                title="Отправить ещё раз"
                icon="refresh-cw"
                // No notice is needed: the mark beside the message tells whether it was sent.
                onPress={() => closeWith({ now: sendAgain })}
              />
            </>
          )}
          {from === otherPerson(reader) && (
            <ReactionChoice
              recent={state.recentReactionEmojis?.[reader]}
              chosen={reactionEmojis(message.reactions?.[reader])}
              onChoose={react}
            />
          )}
          <Action
            title="Ответить"
            icon="corner-up-left"
            onPress={() => closeWith({ after: () => onReply(message) })}
          />
          {copied && <Action title="Скопировать" icon="copy" onPress={copy} />}
          <Action title="Переслать" icon="corner-up-right" onPress={() => setView('forward')} />
          {isMomentMessage(message) && (
            <Action
              title="Сохранить в Моменты"
              icon="calendar"
              onPress={() => closeWith({ after: () => onSaveMoment(message) })}
            />
          )}
          <Action
            title={pinnedAt ? 'Открепить' : 'Закрепить'}
            icon={pinnedAt ? 'pin-off' : 'pin'}
            onPress={pin}
          />
          <Action title="Удалить" icon="trash-2" color="#FF8176" onPress={askToDelete} />
        </>
      )}
      {view === 'copy' && (
        <>
          <Note text="Буфер обмена недоступен. Выдели и скопируй текст." />
          <GlassInput
            multiline
            readOnly
            selectTextOnFocus
            aria-label="Текст для копирования"
            value={copied}
            style={areaStyle}
          />
          <Button title="Назад" variant="ghost" onPress={toMenu} />
        </>
      )}
      {after && (
        <>
          <Note
            text={worded(
              `Сообщение исчезнет из диалога${isOfBoth ? ' у вас обоих' : ''}${whatElseGoes(state, after, message, deletion)}`,
            )}
          />
          {stays && <Note text={worded(stays)} />}
          <Button title="Удалить сообщение" icon="trash-2" onPress={() => closeWith({ after: remove })} />
          <Button title="Отмена" variant="secondary" onPress={toMenu} />
        </>
      )}
      {view === 'forward' && (
        <>
          <Button
            title={`${memberName(state, 'me')} и ${memberName(state, 'partner')}`}
            icon="message-circle"
            onPress={forward}
          />
          {(file || copied) && (
            <Button
              title={hasMedia(message) && !file ? 'Поделиться текстом' : 'Другие приложения'}
              variant="secondary"
              icon="share-2"
              onPress={external}
            />
          )}
          <Button title="Назад" variant="ghost" onPress={toMenu} />
        </>
      )}
    </MessageActionPanel>
  );
}

/**
 * The moment is read when the person is asked, so the deletion names the answer as it stood then.
 */
const placeOf = ({ session, card, person }: GivenAnswer): AnswerPlace => ({
  id: session.id,
  cardId: card.id,
  person,
  givenAt: answerMoment(session, card.id, person),
});

/** Says what else changes with the deletion of the message. `after` is the state without it. */
function whatElseGoes(
  state: PairState,
  after: PairState,
  { from, questionAnswer }: ChatMessage,
  deletion: ActionOf<'MESSAGE_DELETE'>,
): string {
  // Each result continues a sentence that has no full stop yet, so it begins with a comma or a
  // full stop. The first match wins: if a game and an answer both changed, only the cancelled
  // invitation is mentioned.
  const { activePerson: reader } = state;
  const isOthers = deletion.withdraws && deletion.withdraws.person !== reader;
  // Compares the lists by reference. This relies on the reducer handing back the same array when
  // it changes nothing in it; a needless copy would announce a cancelled invitation.
  const calledOff = (['dateSurprises', 'tableGames', 'guessGames'] as const).some(
    (list) => after[list] !== state[list],
  );
  if (calledOff) return ', и приглашение отменится.';
  // When the answer belongs to the other person, this is passed over, since the text speaks of the
  // reader's own answer. The later cases then decide.
  if (after.scenarioSessions !== state.scenarioSessions && !isOthers) {
    return ', и твой ответ вместе с ним. Ответить можно будет заново.';
  }
  if (after.dailyTasks !== state.dailyTasks) return ', и задание снова будет не выполнено.';
  // Under a question, people would take it for the answers to that question.
  return from === 'system' || questionAnswer ? '.' : '. Ответы на него останутся с цитатой.';
}

/**
 * Takes `onPress` out of the props, so that the row vibrates before it acts. Reactions aren't such
 * rows, so `react` vibrates by itself.
 */
function Action({ onPress, ...row }: { title: string; icon: IconName; color?: string; onPress: () => void }) {
  return (
    <SheetActionButton
      {...row}
      onPress={() => {
        haptic();
        onPress();
      }}
    />
  );
}

function Note({ text }: { text: string }) {
  return (
    <Txt size={13} color={C.muted} style={styles.note}>
      {text}
    </Txt>
  );
}

const styles = StyleSheet.create({
  head: {
    gap: 2,
    ...sheetRows,
    marginBottom: 12,
    paddingHorizontal: ROW_REACH,
    paddingVertical: 10,
    borderRadius: 20,
    backgroundColor: 'rgba(240,232,222,.055)',
  },
  note: { marginBottom: 8 },
});
