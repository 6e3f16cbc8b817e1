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
  /** The space opens it in a sheet of its own, over whatever shows. */
  spaceTarget?: SpaceTarget;
  /** Why something for adults doesn't show. */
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

/** What opens by itself. */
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
    /** What has been shown once stays mounted, as it was left. */
    visitedTabs: readonly TabId[];
    gameOptions: GameOptions;
    /** The day whose task the game is. */
    gameTaskDay?: DayStamp;
    /** The mood is asked for on the way to today's selection. */
    selectionAfterMood: boolean;
    /** Today's selection has been seen: the mascot need not point to it any more. */
    sparkOpened: boolean;
    updateAvailable: boolean;
    /** Every increase asks the dialogue to leave. */
    backRequest: number;
    /** Every increase asks the dialogue for the choice of a mood. */
    moodRequest: number;
    /** The message that the dialogue should go to, or its newest end. */
    dialogueTarget?: { id?: string };
    /** The newest messages are where the reader of the dialogue is. */
    newestInView: boolean;
    /** The dialogue has come to rest. */
    dialoguePresented: boolean;
    /** A finger pulls the dialogue in. */
    edgeSwiping: boolean;
    /** What lay over the tabs has gone, and something else opens in its place. Nobody sees what lies beneath. */
    changingOver: boolean;
  };

export type MainScreen = ReturnType<typeof createMainScreen>;

/** The tab that shows, also from under the dialogue. */
export const shownTab = ({ tab, previousTab }: MainScreenView): PageId =>
  tab === 'chat' ? previousTab : tab;

export const overlayOpen = (view: MainScreenView): boolean =>
  view.changingOver || (Object.keys(noOverlays) as Overlay[]).some((overlay) => view[overlay]);

export const presentationBusy = (view: MainScreenView): boolean =>
  overlayOpen(view) || view.dailyIntroOpen || view.updateNoticeOpen;

/** Whether another page, the dialogue or a sheet is what the person looks at. */
export const pageCovered = (view: MainScreenView, page: PageId): boolean =>
  view.spaceTarget ? page !== 'space' : view.tab !== page || presentationBusy(view);

/** Whether the dialogue shows, with nothing over it that the main screen has opened. */
export const dialogueUncovered = (view: MainScreenView): boolean =>
  view.tab === 'chat' && !view.edgeSwiping && !view.dailyIntroOpen && !overlayOpen(view);

/** In milliseconds: by then a window that comes back is there. */
const OPENING = 100;

type Returning = {
  open: (() => void)[];
  overDialogue: boolean;
  /** It has made way for the dialogue itself. */
  forDialogue?: boolean;
};

/** What means nothing once its sheet is closed. */
const closesWith: Partial<Record<Overlay, Partial<MainScreenView>>> = {
  gameId: { gameTaskDay: undefined },
  sparkMoodOpen: { selectionAfterMood: false },
};

/**
 * Where somebody is in the application, and the ways from there. All of it can be called at any time.
 *
 * @param windows whatever lies over the tabs, also what the main screen knows nothing of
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

  /** What had to make way, such as an editor with unsaved words, and opens again where it was open. */
  let returning: Returning[] = [];

  function change(changes: Partial<MainScreenView>): void {
    const { tab, previousTab, spaceTarget, visitedTabs } = { ...state.get(), ...changes };
    const visited = new Set([...visitedTabs, tab, previousTab]);
    if (spaceTarget) visited.add('space');
    state.change(visited.size > visitedTabs.length ? { ...changes, visitedTabs: [...visited] } : changes);
  }

  /** @param interrupts something other than the person needs the screen */
  function closeOverlays(interrupts = false): void {
    dismissKeyboard();
    // Each reports that it is closed, and nothing may come back over what the screen is needed for.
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
   * Opens something in the place of what has just been closed. That may be the same thing, and would stay as it is on its way
   * out, with no way to close it again: so React takes it out first, which it does in a microtask.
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
    // React draws it first.
    void Promise.resolve().then(() => change({ changingOver: false }));
  }

  /** What may come back where the person is now. */
  function waitingHere(): Returning[] {
    if (presentationBusy({ ...state.get(), changingOver: false })) return [];
    const inDialogue = state.get().tab === 'chat';
    return returning.filter((each) => !inDialogue || (each.overDialogue && !each.forDialogue));
  }

  /** Something has been left: whatever had made way for it comes back. */
  function comeBack(): void {
    if (next || waitingHere().length === 0) return;
    openInstead(() => {
      // Whoever has closed something may have been led on, to the dialogue or another sheet.
      const waiting = waitingHere();
      returning = returning.filter((each) => !waiting.includes(each));
      for (const { open } of waiting) for (const again of open) again();
    });
  }

  function selectTab(id: TabId): void {
    dismissKeyboard();
    // Whoever is led to another page has come for what is there.
    if (id !== 'chat') returning = [];
    const { tab, backRequest } = state.get();
    if (tab !== 'chat' && id === 'chat') {
      // It opens at its newest end.
      change({ tab: id, previousTab: tab, dialoguePresented: false, newestInView: true });
    } else if (tab !== 'chat' || id === 'chat') change({ tab: id });
    // The dialogue goes first, and then leads there.
    else change({ previousTab: id, backRequest: backRequest + 1 });
  }

  /** What was open over the dialogue comes back before the person leaves that. Answers whether there was anything. */
  function comeBackOverChat(): boolean {
    const last = returning.at(-1);
    if (!last?.overDialogue) return false;
    returning = returning.slice(0, -1);
    for (const again of last.open) again();
    // It may have been finished in another way meanwhile.
    setTimeout(() => windows.any() || leaveChat(), OPENING);
    return true;
  }

  function leaveChat(): void {
    if (!comeBackOverChat()) change({ backRequest: state.get().backRequest + 1 });
  }

  /** Whoever asks for the dialogue wants to see it, wherever they ask. */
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

    /** What the back key does, before it leaves the application. */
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
    /** What `change` opens again. The space does that by itself for whatever it has open. */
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

    // The dialogue

    openDialogue,
    /** At the newest message, also for somebody who is reading older ones. */
    openNewest(): void {
      if (state.get().tab === 'chat') change({ dialogueTarget: {} });
      openDialogue();
    },
    leaveChat,
    comeBackOverChat,
    /** The dialogue has left. */
    finishChatBack(): void {
      change({ tab: state.get().previousTab });
      comeBack();
    },

    askForMood(): void {
      openDialogue();
      change({ moodRequest: state.get().moodRequest + 1 });
    },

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
