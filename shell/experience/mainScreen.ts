import { createWatchedState } from '@/domain/base/watchedState';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import type { OpenTarget } from '@/domain/dialogue/notifications';
import type { DayStamp } from '@/domain/records/pairState';
import type { BrowseRequest, SpaceTarget } from '@/host/tabs/openRequests';
import type { SharePayload } from '@/media/sharing/sharePayload';
import type { coveringWindows } from '@/platform/views/coveringWindows';
import type { PageId, TabId } from '@/shell/navigation/tabs';

/** What lies over the tabs: each field opens a sheet of its own. */
type OpenOverlays = {
  /** What a notice leads to, until its record has arrived on this device. */
  awaited?: OpenTarget;
  gameId?: string;
  dateId?: string;
  interestDate?: IndexedMaterial;
  dateSurpriseId?: string;
  taskDay?: DayStamp;
  browse?: BrowseRequest;
  catalogueCategory?: string;
  share?: SharePayload;
  /** `SpaceScreen` opens this in a sheet of its own, over whatever shows. */
  spaceTarget?: SpaceTarget;
  /** The sheet that says why something for adults doesn't show. */
  adultNote: boolean;
  favorites: boolean;
  profile: boolean;
  points: boolean;
  nuancesOpen: boolean;
  sparkMoodOpen: boolean;
};

const noOverlays = {
  awaited: undefined,
  gameId: undefined,
  dateId: undefined,
  interestDate: undefined,
  dateSurpriseId: undefined,
  taskDay: undefined,
  browse: undefined,
  catalogueCategory: undefined,
  share: undefined,
  spaceTarget: undefined,
  adultNote: false,
  favorites: false,
  profile: false,
  points: false,
  nuancesOpen: false,
  sparkMoodOpen: false,
} satisfies Record<keyof OpenOverlays, unknown>;

/** These sheets open by themselves. */
const noPrompts = { dailyIntroOpen: false, updateNoticeOpen: false };

const nothingOpen = { ...noOverlays, ...noPrompts };

export type Overlay = keyof typeof nothingOpen;

/** Which session the game sheet shows, when it isn't a new one. */
export type GameOptions = { sessionId?: string; stepId?: string; dateSessionId?: string };

export type MainScreenView = OpenOverlays &
  typeof noPrompts & {
    tab: TabId;
    /** The tab under the dialogue, to which it leads back. */
    previousTab: PageId;
    /** The tabs that have been shown. They stay mounted, as they were left. */
    visitedTabs: readonly TabId[];
    gameOptions: GameOptions;
    /** When the open game is the task of a day: that day. */
    gameTaskDay?: DayStamp;
    /** The person chooses a mood first, and then gets today's selection of activities. */
    selectionAfterMood: boolean;
    /** Today's selection of activities has been seen: the mascot need not point to it any more. */
    sparkOpened: boolean;
    updateAvailable: boolean;
    /** With every increase, the dialogue slides away and shows the tab under it. */
    backRequest: number;
    /** With every increase, the dialogue lets the person choose a mood. */
    moodRequest: number;
    /** Where the dialogue should go: to the message with this `id`, or without one to the newest. */
    dialogueTarget?: { id?: string };
    /** The dialogue is scrolled to its newest messages. */
    newestInView: boolean;
    /** The dialogue has slid in completely. */
    dialoguePresented: boolean;
    /** A finger pulls the dialogue in. */
    edgeSwiping: boolean;
    /**
     * What lay over the tabs was closed, and something else opens in its place in a moment. Until then the pages
     * beneath still count as covered.
     */
    changingOver: boolean;
  };

export type MainScreen = ReturnType<typeof createMainScreen>;

/** The tab that shows, or over which the dialogue lies. */
export const shownTab = ({ tab, previousTab }: MainScreenView): PageId =>
  tab === 'chat' ? previousTab : tab;

export const overlayOpen = (view: MainScreenView): boolean =>
  view.changingOver || (Object.keys(noOverlays) as Overlay[]).some((overlay) => view[overlay]);

export const presentationBusy = (view: MainScreenView): boolean =>
  overlayOpen(view) || view.dailyIntroOpen || view.updateNoticeOpen;

/** Whether the person looks at something other than this page: at another page, the dialogue or a sheet. */
export const pageCovered = (view: MainScreenView, page: PageId): boolean =>
  // The page `space` draws the sheet of a `spaceTarget`, whatever tab is selected. So the person looks at that page.
  view.spaceTarget ? page !== 'space' : view.tab !== page || presentationBusy(view);

/** Whether the dialogue shows, with nothing over it that the main screen has opened. */
export const dialogueUncovered = (view: MainScreenView): boolean =>
  view.tab === 'chat' && !view.edgeSwiping && !view.dailyIntroOpen && !overlayOpen(view);

/** Milliseconds after which `comeBackOverChat` looks whether a window has really opened again. */
const OPENING = 100;

/** Windows that were closed together, and can come back together. */
type Returning = {
  /** Each of these opens one of the windows again. */
  open: (() => void)[];
  /** They lay over the dialogue. While it shows, only such windows come back. */
  overDialogue: boolean;
  /** They were closed because the person wanted to see the dialogue, so they don't come back while it shows. */
  forDialogue?: boolean;
};

/** By sheet, the other fields that are reset when it closes. */
const closesWith: Partial<Record<Overlay, Partial<MainScreenView>>> = {
  gameId: { gameTaskDay: undefined },
  sparkMoodOpen: { selectionAfterMood: false },
};

/**
 * What the main screen shows (the tab, and the sheets over it), and the functions that change that.
 *
 * @param windows all windows that lie over the tabs, also those that the main screen hasn't opened itself
 */
export function createMainScreen(
  dismissKeyboard: () => void,
  windows: Pick<typeof coveringWindows, 'putAway' | 'any'> = { putAway: () => [], any: () => false },
) {
  const state = createWatchedState<MainScreenView>({
    ...nothingOpen,
    tab: 'games',
    previousTab: 'games',
    visitedTabs: ['games'],
    gameOptions: {},
    selectionAfterMood: false,
    sparkOpened: false,
    updateAvailable: false,
    backRequest: 0,
    moodRequest: 0,
    newestInView: false,
    dialoguePresented: false,
    edgeSwiping: false,
    changingOver: false,
  });

  /** Windows, such as an editor, that were closed because something else needed the screen. They open again later. */
  let returning: Returning[] = [];

  function change(changes: Partial<MainScreenView>): void {
    const { tab, previousTab, spaceTarget, visitedTabs } = { ...state.get(), ...changes };
    const visited = new Set([...visitedTabs, tab, previousTab]);
    if (spaceTarget) visited.add('space');
    state.change(visited.size > visitedTabs.length ? { ...changes, visitedTabs: [...visited] } : changes);
  }

  /**
   * Closes all that lies over the tabs. Editors open again later (`comeBack`).
   *
   * @param interrupts if true, whatever else the person is in the middle of opens again as well, at the same place
   */
  function closeOverlays(interrupts = false): void {
    dismissKeyboard();
    // Each window calls `close` as it goes, which opens again the windows in `returning`. So that list is empty until
    // all are closed.
    const earlier = returning;
    returning = [];
    const overDialogue = state.get().tab === 'chat';
    const open = windows.putAway(interrupts);
    returning = open.length > 0 ? [...earlier, { overDialogue, open }] : earlier;
    change({ ...nothingOpen, ...closesWith.gameId, ...closesWith.sparkMoodOpen, gameOptions: {} });
  }

  /** What opens next, once React has taken out what was open. */
  let next: (() => void) | undefined;

  /**
   * Opens something in place of what has just been closed. React has to take out the closed sheet first, which it does
   * in a microtask. Otherwise, if the same sheet opens again, React would keep the one that is closing, and nobody
   * could close that any more.
   */
  function openInstead(open: () => void): void {
    if (!windows.any()) {
      open();
      return;
    }
    if (!next) void Promise.resolve().then(goOn);
    next = open;
    change({ changingOver: true });
  }

  function goOn(): void {
    const open = next;
    next = undefined;
    open?.();
    // In a later microtask, when React has drawn what was opened.
    void Promise.resolve().then(() => change({ changingOver: false }));
  }

  /** The closed windows that can open again over the page or dialogue that shows now. */
  function waitingHere(): Returning[] {
    if (presentationBusy({ ...state.get(), changingOver: false })) return [];
    const inDialogue = state.get().tab === 'chat';
    return returning.filter((each) => !inDialogue || (each.overDialogue && !each.forDialogue));
  }

  /** Called after a sheet or the dialogue has closed: opens again the windows that `waitingHere` finds. */
  function comeBack(): void {
    if (next || waitingHere().length === 0) return;
    openInstead(() => {
      // Asked once more, since the person may have been led on to the dialogue or another sheet by now.
      const waiting = waitingHere();
      returning = returning.filter((each) => !waiting.includes(each));
      for (const { open } of waiting) for (const again of open) again();
    });
  }

  function selectTab(id: TabId): void {
    dismissKeyboard();
    // The person wants to see this page, so the windows that were closed earlier don't open again over it.
    if (id !== 'chat') returning = [];
    const { tab, backRequest } = state.get();
    if (tab !== 'chat' && id === 'chat') {
      // The dialogue opens at its newest messages.
      change({ tab: id, previousTab: tab, dialoguePresented: false, newestInView: true });
    } else if (tab !== 'chat' || id === 'chat') change({ tab: id });
    // From the dialogue to another tab: the dialogue slides away first, and `finishChatBack` then shows the tab.
    else change({ previousTab: id, backRequest: backRequest + 1 });
  }

  /**
   * Called when the person goes back from the dialogue. If something, such as a tapped notice, has closed a window that
   * lay over it, they go back to that window first: it opens again, and this function returns true.
   */
  function comeBackOverChat(): boolean {
    const last = returning.at(-1);
    if (!last?.overDialogue) return false;
    returning = returning.slice(0, -1);
    for (const again of last.open) again();
    // Nothing opens if what the person did in that window is finished by now. Then they leave the dialogue after all.
    setTimeout(() => windows.any() || leaveChat(), OPENING);
    return true;
  }

  function leaveChat(): void {
    if (!comeBackOverChat()) change({ backRequest: state.get().backRequest + 1 });
  }

  /** Closes all that is open and shows the dialogue. When the person goes back from there, editors open again. */
  function openDialogue(): void {
    closeOverlays();
    returning = returning.map((each) => ({ ...each, forDialogue: true }));
    selectTab('chat');
  }

  return {
    view: state.get,
    subscribe: state.subscribe,
    change,
    dismissKeyboard,
    selectTab,

    /** Called for the back key, except on the tab «Активности»: there the key leaves the application. */
    goBack(): void {
      dismissKeyboard();
      if (state.get().tab === 'chat') leaveChat();
      else change({ tab: 'games' });
    },

    close(overlay: Overlay): void {
      change({ [overlay]: nothingOpen[overlay], ...closesWith[overlay] });
      comeBack();
    },
    closeOverlays,
    openInstead,
    comeBack,
    /**
     * The open sheets. If this is passed to `change` later, they open again. `spaceTarget` is left out, since
     * `SpaceScreen` opens its own editors again.
     */
    opened(): Partial<MainScreenView> {
      const view = state.get();
      const { gameOptions, gameTaskDay, selectionAfterMood } = view;
      const open = (Object.keys(noOverlays) as (keyof OpenOverlays)[])
        .filter((name) => view[name] && name !== 'spaceTarget')
        .map((name) => [name, view[name]]);
      return {
        ...Object.fromEntries(open),
        ...(view.gameId && { gameOptions, gameTaskDay }),
        ...(selectionAfterMood && { selectionAfterMood }),
      };
    },

    // Opening and closing the dialogue

    openDialogue,
    /** Opens the dialogue at its newest message, also for somebody who is reading older ones there. */
    openNewest(): void {
      if (state.get().tab === 'chat') change({ dialogueTarget: {} });
      openDialogue();
    },
    leaveChat,
    comeBackOverChat,
    /** Called when the dialogue has slid away. */
    finishChatBack(): void {
      change({ tab: state.get().previousTab });
      comeBack();
    },

    askForMood(): void {
      openDialogue();
      change({ moodRequest: state.get().moodRequest + 1 });
    },

    /** A finger begins to pull the dialogue in. After that either `keepDialogue` or `letDialogueGo` is called. */
    pullDialogue(): void {
      change({ edgeSwiping: true });
      selectTab('chat');
    },
    letDialogueGo: () => change({ edgeSwiping: false, tab: state.get().previousTab }),
    keepDialogue: () => change({ edgeSwiping: false }),
    setDialoguePresented: (dialoguePresented: boolean) => change({ dialoguePresented }),
    setNewestInView: (newestInView: boolean) => change({ newestInView }),
    clearDialogueTarget: () => change({ dialogueTarget: undefined }),
  };
}
