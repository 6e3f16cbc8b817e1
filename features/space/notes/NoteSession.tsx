/*
 * Runs the editing sheet of one note. The session from `useEditingSession` holds the state, and
 * this component subscribes to it, passes presses on to it and gives it the events of the editor
 * page. Messages to the page go through `surface`. The page is created only when the sheet has
 * begun to move and the fonts are there; until then a spinner stands in its place.
 */
import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { Visibility } from '@/domain/base/common';
import { keyboard, watchKeyboard } from '@/platform/input/keyboard';
import { goesByTab } from '@/platform/input/keyControl';
import { isPassedOn } from '@/store/notes/sharedNotes';
import { useApp } from '@/store/storeContext';
import { CircleButton } from '@/ui/kit/CircleButton';
import { useAfterFirst } from '@/ui/motion/useAfterFirst';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C, READING_WIDTH } from '@/ui/tokens';
import { TOOLBAR_HEIGHT } from './editorPage/messages';
import { AccessMenu, AccessSwitch } from './NoteAccess';
import { NoteLayer } from './NoteLayer';
import { pageFonts, writtenFonts } from './session/pageMedia';
import { FONT_SOURCE } from './surface/editorConfig';
import { type NoteSurfaceHandle, RichNoteSurface } from './surface/RichNoteSurface';
import { type NoteSessionProps, useEditingSession } from './useEditingSession';

export function NoteSession(props: NoteSessionProps) {
  // Both handles are given to the session before they are filled. `surface.current` stays null
  // until the editor page is mounted, which is why calls on it use `?.`.
  const surface = useRef<NoteSurfaceHandle>(null);
  const sheet = useRef<SheetCloseHandle>(null);
  const { session, allowed, mayHide, opened } = useEditingSession(props, surface, sheet);
  // `get` must return the same object until something changes. React compares snapshots by
  // identity, and a new object on each call would make it render over and over.
  const { visibility, pageReady, canUndo, photoBusy, layer } = useSyncExternalStore(
    session.view.subscribe,
    session.view.get,
  );
  // Turns true when the page of a new note becomes ready, so that the effect doesn't send `focus`
  // to a page that can't take it yet. A stored note never gets the focus this way.
  const begins = pageReady && !props.wasStored;
  useEffect(() => {
    // A person who uses the Tab key begins in the text of a new note. Otherwise they would have to pass all buttons.
    if (begins && goesByTab()) surface.current?.send({ type: 'focus' });
  }, [begins]);
  const keyboardShown = useSyncExternalStore(watchKeyboard, keyboard.isVisible);
  const safeArea = useSafeAreaInsets();
  // Without the keyboard, a safe area of 34 gives 42, and one of 0 gives 24. With the keyboard it
  // is 8, since the safe area isn't added then.
  const bottom = keyboardShown ? 8 : Math.max(safeArea.bottom, 16) + 8;

  const [fonts, setFonts] = useState(writtenFonts);
  useEffect(() => {
    // Starts loading only if the fonts weren't there at the first render. Setting them runs the
    // effect once more, and it then does nothing.
    if (fonts === undefined) void pageFonts().then(setFonts);
  }, [fonts]);
  // The sheet begins to open first. The editor's web view comes after that, since creating it takes a while.
  const moving = useAfterFirst();

  // The access menu is drawn inside the sheet's column, and the other layers go into `overlay`.
  // Pressing the switch again while the menu is open closes it.
  const choosing = layer?.kind === 'access';
  const { state, toast } = useApp();
  const chooseAccess = (chosen: Visibility) => {
    session.chooseAccess(chosen);
    // Making a note private doesn't take back what was already sent to the dialogue, so the person
    // is told.
    if (chosen === 'private' && isPassedOn(state, session.noteId))
      toast('Отправленное в диалог останется там.');
  };
  const closeLayer = () => session.show(undefined);
  // Closing and sharing both go through `requestCommit`, so that the session can deal with unsaved
  // changes first. The bin only opens the question, and the deletion itself waits for its answer.
  // Undo is also barred while a photo is busy or the link form is open.
  return (
    <Sheet
      visible={allowed}
      name="Заметка"
      full
      scroll={false}
      noticeLift={TOOLBAR_HEIGHT}
      closeHandle={sheet}
      onClose={props.onClose}
      onReturn={props.onReturn}
      beforeClose={() => session.requestCommit('close')}
      onOverlayDismiss={layer && closeLayer}
      title={
        <AccessSwitch
          visibility={visibility}
          open={choosing}
          disabled={!mayHide}
          onPress={() => session.show(choosing ? undefined : { kind: 'access' })}
        />
      }
      headerRight={
        <View style={styles.buttons}>
          <CircleButton
            icon="corner-up-left"
            label="Предыдущее изменение"
            disabled={!pageReady || !canUndo || photoBusy || layer?.kind === 'link'}
            onPress={() => surface.current?.send({ type: 'undo' })}
          />
          <CircleButton icon="share-2" label="Поделиться" onPress={() => session.requestCommit('share')} />
          <CircleButton
            icon="trash-2"
            label="Удалить заметку"
            onPress={() => session.show({ kind: 'delete' })}
          />
        </View>
      }
      overlay={layer && !choosing ? <NoteLayer layer={layer} session={session} /> : undefined}
    >
      {({ top }) => (
        <View style={styles.column}>
          {moving && fonts !== undefined ? (
            <RichNoteSurface
              ref={surface}
              initial={opened}
              sources={{ [FONT_SOURCE]: fonts }}
              keyboardVisible={keyboardShown}
              contentInsets={{ top, bottom }}
              onEvent={session.onEvent}
            />
          ) : (
            <ActivityIndicator aria-label="Загрузка" color={C.sageDark} style={{ marginTop: top + 24 }} />
          )}
          {choosing && (
            <AccessMenu top={top} visibility={visibility} onChoose={chooseAccess} onClose={closeLayer} />
          )}
        </View>
      )}
    </Sheet>
  );
}

const styles = StyleSheet.create({
  column: { flex: 1, alignSelf: 'center', width: '100%', maxWidth: READING_WIDTH },
  buttons: { flexDirection: 'row', gap: 4 },
});
