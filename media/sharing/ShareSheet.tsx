import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { useCloudMediaUri } from '@/cloud/media/useCloudMediaUri';
import { serverNow } from '@/domain/base/clocks';
import { sameContent } from '@/domain/base/sameContent';
import { otherPerson } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { shareText } from '@/platform/outside/shareText';
import { useLatest } from '@/platform/running/useLatest';
import { canReadMessage } from '@/store/dialogue/visibleMessages';
import { timeNow, uid } from '@/store/newIds';
import { noteBase } from '@/store/notes/mergeNotes';
import { sharedNoteDocument, sharedNoteLabel } from '@/store/notes/sharedNotes';
import { useApp } from '@/store/storeContext';
import { Icon } from '@/ui/icons/Icon';
import { Button } from '@/ui/kit/Button';
import { areaStyle, GlassInput } from '@/ui/kit/GlassInput';
import { photoOf } from '@/ui/kit/photos';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { useModalMotion } from '@/ui/motion/useModalMotion';
import { Sheet } from '@/ui/sheet/Sheet';
import { sending } from '@/ui/sync/fate';
import { useSentNotice } from '@/ui/sync/useSentNotice';
import { C } from '@/ui/tokens';
import { shareMomentMedia } from './shareMomentMedia';
import type { SharePayload } from './sharePayload';

type Props = {
  /** The sheet shows for as long as there is one. */
  payload?: SharePayload | null;
  /** Called once the sheet has gone. */
  onClose: () => void;
  /**
   * Called after sending, to take the person to the dialogue. After a note or a wish, it is called only when they press
   * «Перейти в диалог».
   */
  onSent: () => void;
  embedded?: boolean;
};

/** Shares anything: into the pair's dialogue, or with other applications. */
export function ShareSheet({ payload, ...props }: Props) {
  return payload ? <OpenShareSheet payload={payload} {...props} /> : null;
}

/** Whether other applications get a file. Shared as a text, a picture without words would be an empty message. */
function leavesAsFile({ text, message }: SharePayload): boolean {
  const pictured = message?.imageUri || message?.imageKey || message?.drawing?.length;
  return Boolean(message?.momentId || (pictured && !text.trim()));
}

/**
 * What the card of a note or a wish says, for comparing two of them. The addresses of a note's photos are left out,
 * since they change with the upload.
 */
const saidBy = ({ sharedNote, sharedWish }: Partial<ChatMessage>) =>
  sharedNote ? [sharedNote.sourceId, noteBase(sharedNoteDocument(sharedNote, ''))] : sharedWish;

/** In milliseconds. After this time, people who share something again want the partner to get it again. */
const SAME_CARD = 600_000;

/**
 * Finds the message that has just brought this card to the partner, if it is the last one in the dialogue. Saving a new
 * note or wish sends such a message, so sharing it right after that must not send a second one.
 */
function justSent(state: PairState, message: Partial<ChatMessage>) {
  const { messages, activePerson } = state;
  const last = messages.findLast(({ from }) => from !== 'system');
  const said = saidBy(message);
  const isSame =
    last?.from === activePerson &&
    serverNow() - (last.createdAt ?? 0) < SAME_CARD &&
    said !== undefined &&
    sameContent(saidBy(last), said) &&
    canReadMessage({ ...state, activePerson: otherPerson(activePerson) }, last);
  return isSame ? last : undefined;
}

function OpenShareSheet({ payload, onClose, onSent, embedded }: Props & { payload: SharePayload }) {
  const { state, dispatch, toast } = useApp();
  const tellSent = useSentNotice();
  const motion = useModalMotion(true, true, false, 'sheet');
  const [copying, setCopying] = useState(false);
  const { title, text, message = {} } = payload;
  // Has the device fetch the photo while the person still chooses where to share it.
  useCloudMediaUri(message.imageUri);

  const closed = useLatest(onClose);
  const openDialogue = useLatest(onSent);
  const close = (after?: () => void) =>
    motion.exit(() => {
      closed();
      after?.();
    });

  const announce = (id: string) => {
    // People who share a note or a wish are still busy with it, so they stay on its page.
    if (message.sharedNote || message.sharedWish) {
      tellSent(sending(id), 'Отправлено', { label: 'Перейти в диалог', onPress: openDialogue });
      return;
    }
    openDialogue();
    tellSent(sending(id), 'Отправлено в ваш диалог.');
  };

  const send = () => {
    const words = message.sharedNote ? sharedNoteLabel(message.sharedNote) : text;
    // Saving a new note or wish also puts its card into the dialogue. With the same id, the card doesn't show twice. It
    // is sent all the same: if the person deletes the note before the server has it, only this message brings the card
    // to the partner.
    const id = justSent(state, message)?.id ?? uid();
    const sent = { id, from: state.activePerson, text: words, time: timeNow(), ...message };
    dispatch({ type: 'MESSAGE', message: sent });
    close(() => announce(id));
  };

  const shareFile = () =>
    shareMomentMedia(message, photoOf(message.imageKey) as number).then(
      () => close(),
      (failure: Error) => {
        const what = message.drawing?.length ? 'рисунком' : 'фото';
        if (failure.name !== 'AbortError') toast(`Не удалось поделиться ${what}. Попробуй ещё раз.`);
      },
    );

  const shareWords = () =>
    shareText(text, message.imageUri ? { title, url: message.imageUri } : { title }).then(
      (outcome) => {
        if (outcome === 'offered') close();
        if (outcome === 'copied') close(() => toast('Текст скопирован.'));
      },
      (failure: Error) => {
        if (failure.name === 'AbortError') return;
        setCopying(true);
        toast('Можно скопировать текст ниже.');
      },
    );

  return (
    <Sheet
      visible
      title="Поделиться"
      transition={motion}
      closeInPlace
      embedded={embedded}
      onClose={() => close()}
    >
      {payload.private && (
        <Row style={styles.personal}>
          <Icon name="lock" size={14} color={C.gold} />
          <Txt size={12} color={C.muted} style={styles.warning}>
            Это личный материал. По кнопке ниже его содержимое получит партнёр; оригинал останется личным.
          </Txt>
        </Row>
      )}
      <Button title="В наш диалог" icon="message-circle" disabled={motion.closing} onPress={send} />
      <Button
        title="Другие приложения"
        icon="share-2"
        variant="secondary"
        onPress={leavesAsFile(payload) ? shareFile : shareWords}
      />
      {copying && (
        <GlassInput
          aria-label="Текст для копирования"
          value={text}
          multiline
          aria-readonly
          // The text of a note may be longer than `LONGEST_TEXT`, the usual limit of a `GlassInput`.
          maxLength={undefined}
          // On Android, nobody can select text in a read-only field. This one can be edited, but its text stays.
          showSoftInputOnFocus={false}
          caretHidden
          selectTextOnFocus
          style={[areaStyle, styles.copy]}
        />
      )}
    </Sheet>
  );
}

const styles = StyleSheet.create({
  personal: { gap: 19, paddingLeft: 4, paddingBottom: 10 },
  warning: { flex: 1 },
  copy: { minHeight: 150, marginTop: 10 },
});
