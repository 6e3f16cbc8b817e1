/*
 * Holds whatever can open over the dialogue: sheets, editors, viewers and the menu of a message.
 * Which of them is open is decided by `shown`, and they are opened and closed through `show` and
 * `close` of `layers`, so no layer has state of its own here. Finished work leaves by two ways:
 * drawings and attachments go to `send`, while notes, wishes and moments are dispatched to the
 * store. Editors for new entries may close when something else needs the screen, and their
 * `onReturn` opens them again.
 */
import type { ChatMessage } from '@/domain/records/dialogue';
import type { Note, NoteBase } from '@/domain/records/notes';
import type { Wish } from '@/domain/records/wishes';
import { CloudPairSheet } from '@/features/onboarding/pairing/CloudPairSheet';
import { NoteEditor } from '@/features/space/notes/NoteEditor';
import { WishEditor } from '@/features/space/wishes/WishEditor';
import { wishEditingKey } from '@/features/space/wishes/wishEditing';
import { PhotoViewer } from '@/media/viewer/PhotoViewer';
import { useLatest } from '@/platform/running/useLatest';
import { uid } from '@/store/newIds';
import { useApp } from '@/store/storeContext';
import { Txt } from '@/ui/kit/Txt';
import { doing } from '@/ui/sync/fate';
import { useSentNotice } from '@/ui/sync/useSentNotice';
import { C } from '@/ui/tokens';
import { ChatAttachments } from './composer/ChatAttachments';
import { DrawingComposer } from './composer/DrawingComposer';
import { DrawingViewer } from './composer/DrawingViewer';
import { useDialogueTextSelection } from './composer/useDialogueTextSelection';
import type { DialogueLayers, ShownLayers } from './dialogueLayers';
import { MessageActions } from './messages/MessageActions';
import { asReaderSees } from './messages/messageSides';
import { MoodSheet } from './moods/MoodSheet';
import { PartnerMoodSheet } from './moods/PartnerMoodSheet';
import { SharedNoteViewer } from './sharedEntries/SharedNoteViewer';
import { SharedWishViewer } from './sharedEntries/SharedWishViewer';
import type { MessageExtras } from './useSending';

type Props = {
  layers: DialogueLayers;
  /**
   * Carries both the open layers and the records that belong to them, such as `wish` and
   * `sharedWish`.
   */
  shown: ShownLayers;
  /**
   * The extras are required here, since a layer has no text of the composer to send by itself.
   */
  send: (extras: MessageExtras) => void;
  onForwarded: () => void;
  openNewest: () => void;
  onAddSpark: () => void;
};

export function ChatOverlays({ layers, shown, send, onForwarded, openNewest, onAddSpark }: Props) {
  const { state, dispatch, toast, deviceValues } = useApp();
  const tellSent = useSentNotice();
  const { show, close } = layers;
  const { newEntry, menuMessage, photoMessage, sharedWish, sharedNote } = shown;
  // Follows the message whose menu is open, and gets undefined when there is none.
  useDialogueTextSelection(menuMessage?.id);

  // Opens the editor on an empty note without storing anything: the note reaches the store with
  // the first save. The id is made here, because it is the editor's key and later serves to find
  // the saved note.
  const writeNote = () => {
    const owner = state.activePerson;
    const value: Note = {
      id: uid(),
      title: '',
      text: '',
      color: C.yellow,
      kind: 'note',
      visibility: 'shared',
      owner,
    };
    show({ newEntry: { kind: 'note', value } });
  };
  // Like a new note, the wish exists only in the open layer until it is saved.
  const writeWish = () => {
    const empty = { title: '', description: '', subtitle: '', category: '', imageKey: '' };
    show({ newEntry: { kind: 'wish', value: { ...empty, id: uid(), done: false, visibility: 'shared' } } });
  };
  // Leaves the editor open, unlike `saveWish`, so a note can be saved several times while it is
  // being written. A silent save shows no toast. `base` is passed on to the store untouched.
  const saveNote = (note: Note, silent: boolean, base?: NoteBase) => {
    dispatch({ type: 'NOTE_SAVE', note, base });
    if (!silent) toast(note.visibility === 'private' ? 'Сохранено только тебе.' : 'Запись сохранена.');
  };
  /**
   * Opens a new note again, after its editor was closed because something else needed the screen. The editor saved the
   * note when it was closed.
   */
  const returnToNote = useLatest((id: string) => {
    // The note is looked up again, because the layer's own value is still the empty one that the
    // editor was opened with. If the store has no such note, nothing opens.
    const value = state.notes.find((note) => note.id === id);
    if (value) show({ newEntry: { kind: 'note', value } });
  });
  /**
   * Opens a new wish again, after its editor was closed because something else needed the screen. If the device has no
   * draft of the wish any more, it was saved meanwhile, and its editor stays closed.
   */
  const returnToWish = useLatest((value: Wish) => {
    // The value in the layer is enough here: it leads to the key of the draft on the device, and
    // the draft's existence decides.
    if (deviceValues.get(wishEditingKey(value, state.wishes))) show({ newEntry: { kind: 'wish', value } });
  });
  const saveWish = (wish: Wish) => {
    dispatch({ type: 'WISH_SAVE', wish });
    close('newEntry');
    toast('Желание сохранено.');
  };
  // Closes the menu and the photo, since the picture may be saved with either of them open. The
  // notice isn't shown directly but tied to the action, which is recognized by its type and the
  // message's id, so that the saving of another picture isn't taken for this one.
  const saveChatMoment = ({ id, drawing }: ChatMessage) => {
    dispatch({ type: 'MOMENT_FROM_MESSAGE', id });
    close('menu');
    close('photo');
    const saving = doing((action) => action.type === 'MOMENT_FROM_MESSAGE' && action.id === id);
    tellSent(saving, drawing ? 'Рисунок сохранён в моменты.' : 'Фото сохранено в моменты.');
  };
  // Gives a sheet its visibility and its way to close. `Boolean` is needed because a layer may
  // hold an object, such as the mood with its seed.
  const sheet = (layer: 'drawing' | 'pairing' | 'partnerMood' | 'mood' | 'attachments') => ({
    visible: Boolean(shown[layer]),
    onClose: () => close(layer),
  });

  // The sheets stay mounted and are told whether they are visible. The viewers and editors exist
  // only while there is something to show, and where they have a key, another entry starts them
  // afresh. An empty `drawing` array still counts as a drawing, so such a message opens the
  // drawing viewer and not the photo viewer.
  return (
    <>
      <DrawingComposer
        {...sheet('drawing')}
        onReturn={() => show({ drawing: true })}
        onSend={(drawing, text) => {
          // The drawing and its text go out as one message before the layer closes.
          send({ text, drawing });
          close('drawing');
        }}
      />
      <CloudPairSheet {...sheet('pairing')} closeOnInviteBack />
      <PartnerMoodSheet {...sheet('partnerMood')} onAddSpark={onAddSpark} />
      <MoodSheet {...sheet('mood')} seed={shown.mood?.seed} />
      {sharedWish && (
        <SharedWishViewer
          key={shown.wish?.id}
          wish={sharedWish}
          onClose={() => close('wish')}
          onOpenDialogue={openNewest}
        />
      )}
      {sharedNote && shown.note && (
        <SharedNoteViewer
          key={shown.note.id}
          note={sharedNote}
          messageId={shown.note.id}
          onSent={openNewest}
          onClose={() => close('note')}
          onReturn={() => show({ note: shown.note })}
        />
      )}
      <ChatAttachments
        {...sheet('attachments')}
        onSend={send}
        onDraw={() => show({ drawing: true })}
        onNote={writeNote}
        onWish={writeWish}
      />
      {newEntry?.kind === 'note' && (
        <NoteEditor
          key={newEntry.value.id}
          initial={newEntry.value}
          onSave={saveNote}
          onSent={openNewest}
          onClose={() => close('newEntry')}
          onReturn={() => returnToNote(newEntry.value.id)}
        />
      )}
      {newEntry?.kind === 'wish' && (
        <WishEditor
          key={newEntry.value.id}
          initial={newEntry.value}
          onSave={saveWish}
          onClose={() => close('newEntry')}
          onReturn={() => returnToWish(newEntry.value)}
        />
      )}
      <MessageActions
        message={menuMessage && asReaderSees(menuMessage, state.activePerson)}
        gestureActive={shown.touched !== undefined}
        onClose={() => close('menu')}
        onReply={layers.messageRoutes.replyTo}
        onSent={onForwarded}
        onSaveMoment={saveChatMoment}
      />
      {photoMessage?.drawing && <DrawingViewer paths={photoMessage.drawing} onClose={() => close('photo')} />}
      {photoMessage && !photoMessage.drawing && (
        <PhotoViewer
          key={photoMessage.id}
          values={[{ uri: photoMessage.imageUri, imageKey: photoMessage.imageKey }]}
          initialOrigin={shown.photo?.origin}
          onClose={() => close('photo')}
          footer={
            photoMessage.text ? (
              <Txt color={C.white} lines={3}>
                {photoMessage.text}
              </Txt>
            ) : undefined
          }
        />
      )}
    </>
  );
}
