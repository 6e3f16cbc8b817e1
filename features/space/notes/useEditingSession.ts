import { type RefObject, useEffect, useState } from 'react';
import { useHasPartner } from '@/cloud/account/useAccount';
import type { Note, NoteBase } from '@/domain/records/notes';
import { canReadEntry, mayHideEntry } from '@/domain/space/sharedRecords';
import { holdDraft } from '@/features/space/leftWords';
import { requestLinkPreview } from '@/features/space/links/requestLinkPreview';
import { keepPhoto } from '@/media/photos/keepPhoto';
import { usePhotoPicker } from '@/media/photos/usePhotoPicker';
import { keyboard } from '@/platform/input/keyboard';
import { openLink } from '@/platform/outside/openLink';
import { watchLifecycle } from '@/platform/running/lifecycle';
import { useLatest } from '@/platform/running/useLatest';
import { isApartFrom } from '@/store/notes/mergeNotes';
import { type DeviceValues, useApp } from '@/store/storeContext';
import type { SheetCloseHandle, SheetCloseProps } from '@/ui/sheet/useSheetClose';
import { deleting } from '@/ui/sync/fate';
import { useSentNotice } from '@/ui/sync/useSentNotice';
import { noteDraftKey, restoreNoteDraft } from './drafts/noteDraft';
import type { ToPage } from './editorPage/messages';
import { createEditingSession, type Opening, type SessionServices } from './session/editingSession';
import { sourceFor } from './session/pageMedia';
import type { NoteSurfaceHandle } from './surface/RichNoteSurface';

export type NoteSessionProps = Pick<SheetCloseProps, 'onReturn'> & {
  initial: Note;
  /** `silent` is always true: the caller saves the note without showing the notice «Запись сохранена.» */
  onSave: (note: Note, silent: boolean, base?: NoteBase) => void;
  /** After `onClose`, when the note has been sent into the dialogue and the person wants to go there. */
  onSent?: () => void;
  onClose: () => void;
  scope: DeviceValues;
  draftKey: string;
  /** Whether the pair had the note when it was opened. */
  wasStored: boolean;
};

/** Connects an editing session with the pair's state, the web page of the editor and the sheet around it. */
export function useEditingSession(
  props: NoteSessionProps,
  surface: RefObject<NoteSurfaceHandle | null>,
  sheet: RefObject<SheetCloseHandle | null>,
) {
  const { initial, scope, draftKey, wasStored } = props;
  const { state, deviceValues, dispatch, toast } = useApp();
  const hasPartner = useHasPartner();
  const tellSent = useSentNotice();
  const [person] = useState(state.activePerson);
  const [opening] = useState((): Opening => {
    const raw = scope.get(draftKey);
    // `initial` is the note as it was when the person tapped it. The partner may have saved it since. If the editor
    // opened with the older version, it would seem that this person has deleted what the partner added.
    const latest = state.notes.find(({ id }) => id === initial.id) ?? initial;
    const restored = restoreNoteDraft(raw, latest, state.notes);
    const stored = state.notes.find(({ id }) => id === restored.base.id);
    return { restored, scope, draftKey, stored, unsaved: Boolean(raw) && !restored.consumed };
  });

  const stored = state.notes.find(({ id }) => id === opening.restored.base.id);
  const [existed, setExisted] = useState(wasStored);
  if (stored && !existed) setExisted(true);
  const samePerson = state.activePerson === person && deviceValues === scope;
  const lost = samePerson && (stored ? !canReadEntry(stored, person) : existed);
  const allowed = samePerson && !lost;

  const standing = useLatest(() => ({ stored, allowed, hasPartner }));
  const leftOver = useLatest(() =>
    state.notes.find((note) => note.leftOver && isApartFrom(opening.restored.base.id, note)),
  );
  const close = useLatest(props.onClose);
  const send = useLatest((message: ToPage) => surface.current?.send(message));
  const save = useLatest((note: Note, base?: NoteBase) => props.onSave(note, true, base));
  const tick = useLatest((check: Parameters<SessionServices['tick']>[0]) =>
    dispatch({ type: 'NOTE_CHECK', ...check }),
  );
  const say = useLatest(toast);
  const leave = useLatest(() => sheet.current?.dismiss());
  const openDialogue = useLatest(() => props.onSent?.());
  const remove = useLatest((id: string) => {
    const deletion = { type: 'NOTE_DELETE', id } as const;
    dispatch(deletion);
    props.onClose();
    tellSent(deleting(deletion), 'Заметка удалена.');
  });
  const hideKeyboard = useLatest(() => {
    surface.current?.blur();
    keyboard.dismiss();
  });
  const picker = usePhotoPicker('note', noteDraftKey(opening.restored.base.id, existed, initial.kind));
  const choosePhoto = useLatest(async () => {
    const photo = await picker.pick('library', { crop: true });
    return photo && keepPhoto(photo);
  });
  const [session] = useState(() => {
    const device = { sourceFor, requestLinkPreview, choosePhoto, openLink, hideKeyboard };
    return createEditingSession(opening, {
      ...device,
      standing,
      leftOver,
      send,
      save,
      tick,
      remove,
      leave,
      openDialogue,
      toast: say,
    });
  });

  useEffect(() => session.start(), [session]);
  useEffect(() => holdDraft(noteDraftKey(opening.restored.base.id, true)), [opening]);
  useEffect(() => watchLifecycle(session.onLifecycle), [session]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the session looks at the stored note by itself
  useEffect(() => session.followPartner(), [session, stored]);
  useEffect(() => {
    if (!lost) return;
    session.noteLost();
    close();
  }, [lost, session, close]);

  const mayHide = !stored || mayHideEntry(stored, person);
  return { session, allowed, mayHide, opened: opening.restored.draft.document };
}
