import { type ReactNode, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import type { PlannedActivity } from '@/domain/records/calendar';
import type { SpaceTarget } from '@/host/tabs/openRequests';
import type { SharePayload } from '@/media/sharing/sharePayload';
import { useLatest } from '@/platform/running/useLatest';
import { useApp, useDeviceValue } from '@/store/storeContext';
import { SCREEN_TOP, useScreenTop } from '@/ui/glass/glassContexts';
import { MomentsSection } from './calendar/MomentsSection';
import { MomentsTimeline, type MomentsTimelineHandle } from './moments/MomentsTimeline';
import { NotesPage } from './NotesPage';
import { NoteEditor } from './notes/NoteEditor';
import { SpaceToolbar } from './SpaceToolbar';
import { createSpaceMachine, SUB_TAB_KEY, subTabOf } from './spaceMachine';
import { WishesPage } from './WishesPage';
import { WishDetails } from './wishes/WishDetails';
import { WishEditor } from './wishes/WishEditor';

type Props = {
  /** Shown between the toolbar and the page, so that it covers neither. */
  notices?: ReactNode;
  /** Whether somebody has opened this tab yet. Before that, it is only drawn in advance, and loads no note editor. */
  visited: boolean;
  /** What a notice or message leads to: a place on this page, or a sheet, which opens over whatever tab is selected. */
  openTarget?: SpaceTarget;
  /** Called when what `openTarget` has opened is closed, or at once if there was nothing to open. */
  onCloseTarget: () => void;
  onLaunch: (activity: PlannedActivity) => void;
  onShare: (payload: SharePayload) => void;
  /** The person has sent a note or a wish to the dialogue, and wants to see it there. */
  onNoteSent: () => void;
};

/** "Наше": the pair's moments, notes and wishes, and every editor and sheet that opens from them. */
export function SpaceScreen(props: Props) {
  const { notices, visited, openTarget, onCloseTarget, onLaunch, onShare, onNoteSent } = props;
  const { state, dispatch, toast, deviceValues } = useApp();
  const { activePerson } = state;
  const around = useLatest(() => ({
    state,
    dispatch,
    toast,
    deviceValues,
    openTarget,
    onCloseTarget,
    onShare,
  }));
  const [space] = useState(() => createSpaceMachine(around, activePerson));
  const view = useSyncExternalStore(space.subscribe, space.view);
  const { momentTarget, openWishId, editedWish, editedNote } = view;
  const subTab = subTabOf(useDeviceValue(deviceValues, SUB_TAB_KEY));
  const timeline = useRef<MomentsTimelineHandle>(null);
  const paddingTop = useScreenTop() + SCREEN_TOP;

  useEffect(() => space.belongTo(activePerson), [space, activePerson]);
  useEffect(() => space.answer(openTarget), [space, openTarget]);
  const wishGone = openWishId !== undefined && !state.wishes.some(({ id }) => id === openWishId);
  useEffect(() => {
    if (wishGone) space.wishGone();
  }, [space, wishGone]);

  const forCalendar = momentTarget?.kind === 'calendar';
  return (
    <View key={activePerson} style={[styles.screen, { paddingTop }]}>
      <SpaceToolbar
        subTab={subTab}
        period={view.period}
        onSelect={space.select}
        onPeriod={() => timeline.current?.openPeriod()}
        onAdd={space.openAdd}
      />
      {notices}
      {subTab === 'memory' && (
        <MomentsTimeline
          ref={timeline}
          onPeriod={space.setPeriod}
          onShare={space.share}
          openTarget={forCalendar ? undefined : momentTarget}
          onCloseTarget={space.closeMoment}
        />
      )}
      {subTab === 'note' && <NotesPage space={space} visited={visited} />}
      {subTab === 'wish' && (
        <WishesPage space={space} wishDay={view.wishDay} galleryGeneration={view.galleryGeneration} />
      )}

      <MomentsSection
        openTarget={forCalendar ? momentTarget : undefined}
        onCloseTarget={space.closeMoment}
        onLaunch={onLaunch}
      />
      <WishDetails id={openWishId} onClose={space.closeWish} onEdit={space.editWish} onSent={onNoteSent} />
      {/* Not inside `WishDetails`, which closes when the partner deletes the wish: the editor stays, with its text. */}
      {editedWish && (
        <WishEditor
          key={editedWish.id}
          initial={editedWish}
          onSave={space.saveWish}
          onClose={space.closeWishEditor}
          onReturn={() => space.returnToWish(editedWish)}
        />
      )}
      {editedNote && (
        <NoteEditor
          key={editedNote.id}
          initial={editedNote}
          onSave={space.saveNote}
          onClose={space.closeNote}
          onReturn={() => space.returnToNote(editedNote)}
          onSent={onNoteSent}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({ screen: { flex: 1 } });
