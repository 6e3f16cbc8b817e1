import { createWatchedState } from '@/domain/base/watchedState';
import type { PageId, TabId } from '@/shell/navigation/tabs';

/** What lies over the tabs: each field opens a sheet of its own. */
const nothingOpen = { favorites: false, profile: false, points: false };

export type Overlay = keyof typeof nothingOpen;

export type MainScreenView = typeof nothingOpen & {
  tab: TabId;
  /** The tab under the dialogue, to which it leads back. */
  previousTab: PageId;
  /** What has been shown once stays mounted, as it was left. */
  visited: readonly TabId[];
  /** Every increase asks the dialogue to leave. */
  backRequest: number;
  /** The message that the dialogue should go to. */
  dialogueTarget?: { id: string };
  /** The dialogue has come to rest. */
  dialoguePresented: boolean;
  /** A finger pulls the dialogue in. */
  edgeSwiping: boolean;
};

export type MainScreen = ReturnType<typeof createMainScreen>;

/** The tab that shows, also from under the dialogue. */
export const shownTab = ({ tab, previousTab }: MainScreenView): PageId =>
  tab === 'chat' ? previousTab : tab;

export const overlayOpen = (view: MainScreenView): boolean =>
  (Object.keys(nothingOpen) as Overlay[]).some((overlay) => view[overlay]);

/** Whether the person sees the dialogue, with nothing over it. */
export const dialogueUncovered = (view: MainScreenView): boolean =>
  view.tab === 'chat' && !view.edgeSwiping && !overlayOpen(view);

/** Where somebody is in the application, and the ways from there. All of it can be called at any time. */
export function createMainScreen(dismissKeyboard: () => void) {
  const state = createWatchedState<MainScreenView>({
    ...nothingOpen,
    tab: 'games',
    previousTab: 'games',
    visited: ['games'],
    backRequest: 0,
    dialoguePresented: false,
    edgeSwiping: false,
  });

  function change(changes: Partial<MainScreenView>): void {
    const { tab, previousTab, visited } = { ...state.get(), ...changes };
    const next = [tab, previousTab].filter(
      (id, index, ids) => !visited.includes(id) && ids.indexOf(id) === index,
    );
    state.change(next.length ? { ...changes, visited: [...visited, ...next] } : changes);
  }

  function selectTab(id: TabId): void {
    dismissKeyboard();
    const { tab, backRequest } = state.get();
    if (tab !== 'chat' && id === 'chat') change({ tab: id, previousTab: tab, dialoguePresented: false });
    else if (tab !== 'chat' || id === 'chat') change({ tab: id });
    // The dialogue goes first, and then leads there.
    else change({ previousTab: id, backRequest: backRequest + 1 });
  }

  const leaveChat = () => change({ backRequest: state.get().backRequest + 1 });
  /** The dialogue has left. */
  const finishChatBack = () => change({ tab: state.get().previousTab });

  function closeOverlays(): void {
    dismissKeyboard();
    change(nothingOpen);
  }

  return {
    view: state.get,
    subscribe: state.subscribe,
    selectTab,
    leaveChat,
    finishChatBack,
    closeOverlays,

    /** What the back key does, before it leaves the application. */
    goBack(): void {
      dismissKeyboard();
      if (state.get().tab === 'chat') leaveChat();
      else change({ tab: 'games' });
    },

    open: (overlay: Overlay) => change({ [overlay]: true }),
    close: (overlay: Overlay) => change({ [overlay]: false }),

    // The dialogue

    pullDialogue(): void {
      change({ edgeSwiping: true });
      selectTab('chat');
    },
    letDialogueGo: () => change({ edgeSwiping: false, tab: state.get().previousTab }),
    keepDialogue: () => change({ edgeSwiping: false }),
    setDialoguePresented: (dialoguePresented: boolean) => change({ dialoguePresented }),

    openContentDialogue(messageId?: string): void {
      closeOverlays();
      change({ dialogueTarget: messageId === undefined ? undefined : { id: messageId } });
      selectTab('chat');
    },
  };
}
