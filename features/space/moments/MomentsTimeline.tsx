/*
 * Shows the saved moments and memories of a pair as a timeline and holds the state of what opens
 * over it: the form, an album, the period sheet and the question before a deletion. Taps in the
 * list set that state through callbacks, and each overlay is drawn from it. A target from outside
 * arrives as `openTarget`; an effect opens its album or scrolls to it, and `onCloseTarget` hands
 * it back when that is done. Movements of the list go through the `scroll` ref, and a deletion is
 * dispatched after it has been confirmed.
 */
import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { createSteady } from '@/domain/base/sameContent';
import { authorNames, memberName } from '@/domain/pair/persons';
import type { SavedMoment } from '@/domain/records/moments';
import { momentOccasion, momentTimeline } from '@/domain/space/moments';
import { readableMoments } from '@/domain/space/readableMoments';
import { DeletionSheet } from '@/features/space/page/DeletionSheet';
import { EmptyPage } from '@/features/space/page/EmptyPage';
import { shareMemory } from '@/features/space/sharing/sharePayloads';
import type { SpaceTarget } from '@/host/tabs/openRequests';
import type { SharePayload } from '@/media/sharing/sharePayload';
import { useLatest } from '@/platform/running/useLatest';
import { useApp } from '@/store/storeContext';
import { deleting } from '@/ui/sync/fate';
import { useSync } from '@/ui/sync/syncContext';
import { useSentNotice } from '@/ui/sync/useSentNotice';
import { answerKey } from './captureDraft';
import { MomentAlbum } from './MomentAlbum';
import { MomentCapture } from './MomentCapture';
import { deletionOfEntry, deletionOfMoment, type MomentDeletion, whatStays } from './momentDeletion';
import { PeriodSheet } from './PeriodSheet';
import { savedMomentLocation } from './savedMomentLocation';
import { type Album, type AlbumEntry, albumOfMemory } from './story';
import { TimelineList, type TimelineScroll } from './TimelineList';
import { type Period, timelineMonths } from './timelinePeriods';

/**
 * The parent passes no period, because the month being read is known to the list and is asked for
 * at the moment of the call.
 */
export type MomentsTimelineHandle = { openPeriod(): void };

type Props = {
  ref?: Ref<MomentsTimelineHandle>;
  /** Called with the month that is being read, and without one at the top of the timeline. */
  onPeriod: (period: Period | undefined) => void;
  onShare: (payload: SharePayload) => void;
  /** A "memory" opens in its album, a "saved-moment" is scrolled to. */
  openTarget?: SpaceTarget;
  /**
   * Called when the target is dealt with: its album is closed, its memory is not found, or the
   * scroll to it has reported an outcome.
   */
  onCloseTarget: () => void;
};

/**
 * In milliseconds, counted from when the highlight is set and not from when the scroll arrives.
 */
const HIGHLIGHT = 3000;
const GONE = 'Этот момент больше недоступен.';

/**
 * All moments of the pair, day by day. `SpaceScreen` mounts it anew when another person uses the phone, so that they
 * don't see a form or an album that the first one has left open.
 */
export function MomentsTimeline({ ref, onPeriod, onShare, openTarget, onCloseTarget }: Props) {
  const { state, deviceValues, dispatch, toast } = useApp();
  const { activePerson, selfName, partnerName } = authorNames(state);
  const { tableGames, guessGames, scenarioSessions, dateSessions } = state;
  // Memoized, so that the lists stay the same until a moment changes. Otherwise every new message in the dialogue would
  // have years of photos sorted anew.
  const [steady] = useState(createSteady<ReturnType<typeof readableMoments>>);
  const { savedMoments, memories } = steady(readableMoments(state));
  const days = momentTimeline({ savedMoments, memories });

  // Null keeps the form closed. An empty object opens it for a new moment, and one with
  // `answerOnlyId` opens it for an answer to that moment.
  const [capture, setCapture] = useState<{ answerOnlyId?: string } | null>(null);
  // `serial` is also the key of `MomentAlbum`, so a target with another serial mounts the album
  // anew instead of reusing the state of the one before.
  const [album, setAlbum] = useState<(Album & { serial?: number }) | null>(null);
  const [deletion, setDeletion] = useState<MomentDeletion | null>(null);
  const staying = useSync((sync) => deletion && whatStays(state, sync, deletion));
  const tellSent = useSentNotice();
  // Both the switch and the content of the sheet: it is open while this is set, and starts from
  // this period.
  const [periodAsked, setPeriodAsked] = useState<Period | null>(null);
  // The effect below depends on the object and not on its id, so a new object for the same moment
  // starts the time again.
  const [highlight, setHighlight] = useState<{ id: string } | null>(null);

  const scroll = useRef<TimelineScroll>(null);
  useImperativeHandle(ref, () => ({
    // Without a mounted list or a visible period this gives null, and the sheet stays closed.
    openPeriod: () => setPeriodAsked(scroll.current?.visiblePeriod() ?? null),
  }));

  useEffect(() => {
    if (!highlight) return;
    const timer = setTimeout(() => setHighlight(null), HIGHLIGHT);
    // Without this, an earlier timer would cut the next highlight short. If a second moment is
    // highlighted 2000 ms after the first, the first timer would end it after 1000 ms instead of
    // 3000.
    return () => clearTimeout(timer);
  }, [highlight]);

  const closeTarget = useLatest(onCloseTarget);
  const answer = useLatest((target?: SpaceTarget) => {
    // Only an album that was opened for `openTarget` has a `serial`. It closes when there is no target any more.
    if (target || album?.serial !== undefined) setAlbum(null);
    if (target?.kind === 'memory') {
      const found = albumOfMemory(days, target.id);
      if (found) setAlbum({ ...found, serial: target.serial });
      else {
        // No album will open whose closing could hand the target back, so it is done here.
        closeTarget();
        toast(GONE);
      }
    } else if (target?.kind === 'saved-moment') {
      const location = savedMomentLocation(days, target.id);
      // Set before the scroll starts. When there is no location, null also removes the highlight
      // of an earlier target.
      setHighlight(location ?? null);
      setPeriodAsked(null);
      if (!location) toast(GONE);
      // The target is kept until the scroll reports back, and is then closed whatever the outcome.
      // The highlight survives only "arrived".
      scroll.current?.toSavedMoment(target.id, (outcome) => {
        if (outcome !== 'arrived') setHighlight(null);
        closeTarget();
        if (outcome === 'lost') toast('Не удалось перейти к моменту. Попробуй ещё раз.');
      });
    }
  });
  useEffect(() => answer(openTarget), [answer, openTarget]);

  // Hands back only a "memory" target, since a "saved-moment" is closed by its scroll callback.
  // Can be called with no album open: setting null again changes nothing.
  const closeAlbum = () => {
    setAlbum(null);
    if (openTarget?.kind === 'memory') onCloseTarget();
  };
  const addMoment = () => setCapture({});
  const pair = { activePerson, selfName, partnerName };
  const occasions = { tableGames, guessGames, scenarioSessions, dateSessions };
  const stories = {
    person: activePerson,
    names: { me: memberName(pair, 'me'), partner: memberName(pair, 'partner') },
    occasionOf: (saved: SavedMoment) => momentOccasion(occasions, saved),
    onOpen: (entries: AlbumEntry[]) => setAlbum({ entries, index: 0 }),
    onReply: (answerOnlyId: string) => setCapture({ answerOnlyId }),
    // Only opens the question. Nothing is deleted before `onConfirm` below.
    onDelete: (id: string) => setDeletion(deletionOfMoment(id)),
  };

  return (
    <>
      <TimelineList
        ref={scroll}
        days={days}
        stories={stories}
        highlightedId={highlight?.id}
        onAdd={addMoment}
        onPeriod={onPeriod}
        empty={
          <EmptyPage
            title="Что хочется запомнить?"
            line="Фото или несколько слов о вашем дне."
            action="Сохранить момент"
            onPress={addMoment}
          />
        }
      />
      <MomentCapture
        visible={capture !== null}
        answerOnlyId={capture?.answerOnlyId}
        onClose={() => setCapture(null)}
        onReturn={() => setCapture(capture)}
      />
      {periodAsked && (
        <PeriodSheet
          months={timelineMonths(days)}
          reading={periodAsked}
          onMonth={(month) => scroll.current?.toMonth(month)}
          onLatest={() => scroll.current?.toTop()}
          onClose={() => setPeriodAsked(null)}
        />
      )}
      {album && (
        <MomentAlbum
          key={album.serial}
          album={album}
          onClose={closeAlbum}
          onShare={(entry) => {
            closeAlbum();
            // An entry that has a `memory` is shared as that memory, any other as itself.
            onShare(shareMemory(entry.memory ?? entry));
          }}
          onDelete={(entry) => setDeletion(deletionOfEntry(entry))}
        />
      )}
      {deletion && (
        <DeletionSheet
          title={deletion.question}
          deletion={deletion.action}
          photos={staying}
          onClose={() => setDeletion(null)}
          onConfirm={() => {
            closeAlbum();
            // Drops the draft of an answer to this moment, which would otherwise stay on the
            // device after the moment is gone.
            deviceValues.set(answerKey(deletion.action.id), null);
            dispatch(deletion.action);
            tellSent(deleting(deletion.action), deletion.notice);
          }}
        />
      )}
    </>
  );
}
