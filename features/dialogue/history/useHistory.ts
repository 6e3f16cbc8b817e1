/*
 * Gives a dialogue's message list its data and behaviour: which messages to show, which have just
 * arrived, whether newer ones exist and how strongly one is highlighted. Two long-lived objects,
 * `travel` and `following`, keep their state outside React. They read the current values through
 * `around`, and a change in `travel.view` causes a new render, which derives the messages from
 * that view and the store. Effects then tell the two objects about activation, a new page, lost
 * connection and arrivals.
 */
import { type RefObject, useEffect, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import {
  cancelAnimation,
  useSharedValue,
  withDelay,
  withSequence,
  withTiming,
} from 'react-native-reanimated';
import { useAccount } from '@/cloud/account/useAccount';
import { keyboard } from '@/platform/input/keyboard';
import { useLatest } from '@/platform/running/useLatest';
import { visibleChatMessages } from '@/store/dialogue/visibleMessages';
import { useApp } from '@/store/storeContext';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { timed } from '@/ui/motion/motion';
import { useSync } from '@/ui/sync/syncContext';
import { useBrowserBack } from '@/ui/viewport/useBrowserBack';
import type { ChatHistoryHandle } from './ChatHistory';
import { awaitsNewest, hasNewer, shownChatMessages } from './historyRules';
import {
  createHistoryTravel,
  type HistoryTravel,
  listNumber,
  type TravelSurroundings,
} from './historyTravel';
import { createScrollFollowing } from './scrollFollowing';
import { useArrivals } from './useArrivals';
import { useSpokenArrivals } from './useSpokenArrivals';

export type History = ReturnType<typeof useHistory>;

/** Connects `historyTravel` and `scrollFollowing` to the store and to the list. */
export function useHistory(
  list: RefObject<ChatHistoryHandle | null>,
  active: boolean,
  headerHeight: number,
  /** Called with whether the reader has the newest messages in view, as soon as that changes. */
  onNewest: (inView: boolean) => void,
) {
  const { state, toast } = useApp();
  const { remote } = useAccount();
  const offline = useSync(({ status }) => status.phase === 'offline');
  const reduced = useReducedMotion();
  const { chatPage: page, activePerson } = state;
  const visibleMessages = visibleChatMessages(state);

  // The two objects are created once, so they can't close over the values of one render. They call
  // `around()` at the moment they need something, and `list.current` is read then too.
  const around = useLatest(() => ({
    state,
    visibleMessages,
    remote,
    active,
    offline,
    reduced,
    toast,
    history: list.current,
    // The added 12 leaves a gap below the header: a header of 56 passes 68.
    scrollToMessage: (id: string) => list.current?.scrollToMessage(id, !reduced, headerHeight + 12),
  }));
  // The initializer runs for the first render alone. Creating the objects again would drop a
  // search or jump in progress and the subscriptions to their views.
  const [{ travel, following }] = useState(() => createMachines(around));
  const view = useSyncExternalStore(travel.view.subscribe, travel.view.get);
  const { searchText, searchOpen, pendingJump, highlight } = view;
  const wantsNewest = awaitsNewest(page, view.askedScope, searchText);
  const newer = hasNewer(page, view.askedScope, searchText);
  const shownMessages = shownChatMessages(state, visibleMessages, page, searchText, wantsNewest);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a search or a jump ends when the pair (`remote`) changes
  useEffect(() => travel.stop, [travel, remote]);
  // The reset comes before the early return, so it also happens when the dialogue becomes
  // inactive. The highlight is looked up inside the frame, so a jump that begins before then still
  // prevents the scroll to the end. The cleanup cancels the frame, which could otherwise scroll a
  // list that is no longer active.
  useLayoutEffect(() => {
    travel.reset();
    if (!active) return;
    following.activate();
    const frame = requestAnimationFrame(() => {
      // The dialogue may have been opened to show a certain message, and then stays there.
      if (!travel.view.get().highlight) following.toEnd(false);
    });
    return () => {
      cancelAnimationFrame(frame);
      following.deactivate();
    };
  }, [active, travel, following]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `pageArrived` has to run for every new page
  useLayoutEffect(travel.pageArrived, [page]);
  const tellNewest = useLatest(onNewest);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `showsNewest` also depends on `page` and `searchText`
  useEffect(() => {
    // Either object can change the answer, so `tell` listens to both. The direct call reports the
    // present state, for which a subscription alone would wait until the next change.
    if (!active) return;
    const tell = () => tellNewest(following.showsNewest());
    const stops = [travel.view.subscribe(tell), following.view.subscribe(tell)];
    tell();
    return () => {
      for (const stop of stops) stop();
    };
  }, [active, page, searchText, travel, following, tellNewest]);
  useEffect(() => {
    if (offline) travel.giveUpJump();
  }, [offline, travel]);
  useBrowserBack(
    active && searchOpen,
    () => {
      travel.reset();
      keyboard.dismiss();
    },
    1,
  );

  // During a search or a jump, or while newer messages exist, `useArrivals` gets undefined, so
  // search results and loaded pages aren't taken for new messages. Otherwise it gets the scope as
  // text, which is `{}` without a page. A different scope gives a different text, so the switch
  // itself brings no arrivals.
  const atNewest = active && state.hydrated && !newer && !pendingJump && !searchText;
  const arrivedIds = useArrivals(shownMessages, atNewest ? JSON.stringify(page?.scope ?? {}) : undefined);
  useSpokenArrivals(state, shownMessages, arrivedIds, active);
  const ownArrived = shownMessages.some(({ id, from }) => from === activePerson && arrivedIds.has(id));
  // `useArrivals` returns the same set until the shown ids or the watched part change, so other
  // renders don't report the same arrivals again.
  useLayoutEffect(() => {
    if (arrivedIds.size > 0) following.arrived(ownArrived);
  }, [arrivedIds, ownArrived, following]);

  const highlightLevel = useSharedValue(0);
  // The level begins to rise from 0 to 1 after 120 ms, stays there for 650 ms and fades back to 0.
  // With reduced motion it is set to 1 without animation.
  useLayoutEffect(() => {
    if (!highlight) return;
    highlightLevel.set(reduced ? 1 : 0);
    if (reduced) return;
    highlightLevel.set(
      withSequence(withDelay(120, withTiming(1, timed(160))), withDelay(650, withTiming(0, timed(600)))),
    );
    return () => cancelAnimation(highlightLevel);
  }, [highlight, reduced, highlightLevel]);

  // Identifies whose list this is and which one: without an account, person `me` and list number 2
  // give `me:2`.
  const ownerKey = remote ? [remote.userId, remote.pairId, remote.person].join(':') : activePerson;
  return {
    ...view,
    travel,
    following,
    owner: `${ownerKey}:${listNumber(page, view)}`,
    newer,
    visibleMessages,
    shownMessages,
    arrivedIds,
    highlightId: highlight?.id,
    highlightLevel,
  };
}

type Surroundings = TravelSurroundings & {
  history: ChatHistoryHandle | null;
  reduced: boolean;
};

/**
 * The two objects need each other. `following` comes first and reaches `travel` through a
 * callback, which must not run before `travel` is assigned: reading the constant earlier would
 * throw.
 */
function createMachines(around: () => Surroundings) {
  const following = createScrollFollowing(() => {
    const { askedScope, searchText, highlight, pendingJump } = travel.view.get();
    const newer = hasNewer(around().state.chatPage, askedScope, searchText);
    return {
      ...around(),
      newer,
      searching: searchText !== '',
      highlighted: Boolean(highlight ?? pendingJump),
    };
  });
  const travel: HistoryTravel = createHistoryTravel(around, following);
  return { travel, following };
}
