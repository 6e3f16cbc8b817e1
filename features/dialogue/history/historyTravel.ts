import { windowGeneration } from '@/cloud/remote/dialogueWindow';
import { createWatchedState } from '@/domain/base/watchedState';
import { cutText } from '@/domain/language/cutText';
import type { ChatMessage, ChatPage, ChatPin, ChatScope } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { sameChatScope } from '@/store/dialogue/chatWindow';
import { searchQuery, whereabouts } from './historyRules';
import type { HistoryEdge } from './historyScrolling';
import type { ScrollFollowing } from './scrollFollowing';

export type TravelSurroundings = {
  state: Pick<PairState, 'messages' | 'chatPage'>;
  visibleMessages: readonly ChatMessage[];
  remote?: { setChatScope(scope: ChatScope): void };
  active: boolean;
  offline: boolean;
  toast(text: string): void;
  scrollToMessage(id: string): void;
};

type TravelView = {
  askedScope: ChatScope;
  /** The message to which the reader wants to jump, while the page with it is still on its way from the server. */
  pendingJump?: { id: string };
  searchOpen: boolean;
  searchText: string;
  highlight?: { id: string };
  selectedPin?: string;
  /** Keeps the list on the screen although other messages are loaded: see `listNumber`. */
  sharedList?: { windows: readonly number[]; list: number };
};

export type HistoryTravel = ReturnType<typeof createHistoryTravel>;

/** A debounce: the server is not asked at every letter. */
const SEARCH_WAIT = 250;
const LONGEST_QUERY = 200;
const HIGHLIGHT = 1800;
/** In milliseconds. If the page with the message takes longer, the jump is given up: the reader won't wait for it. */
const JUMP_LIMIT = 10_000;
const NEEDS_CONNECTION = 'Чтобы перейти к сообщению, нужна связь.';

const noSearch = { searchOpen: false, searchText: '' };

/** The pinned message that shows in the header. */
export const shownPin = (pins: readonly ChatPin[], selected?: string): ChatPin | undefined =>
  pins.find(({ id }) => id === selected) ?? pins[0];

/**
 * When this number changes, a new list takes the place of the one on the screen. That happens when a page comes that
 * doesn't adjoin the messages there. But on the way back to the newest messages (`askNewest`), the old list stays.
 */
export function listNumber(
  page: ChatPage | undefined,
  { sharedList }: Pick<TravelView, 'sharedList'>,
): number {
  const generation = windowGeneration(page);
  return sharedList?.windows.includes(generation) ? sharedList.list : generation;
}

/**
 * The ways through the history: page by page, by a search, by a jump, and back to the newest end. Whether the list
 * stays at that end is up to `createScrollFollowing`.
 */
export function createHistoryTravel(
  around: () => TravelSurroundings,
  following: Pick<ScrollFollowing, 'letGo' | 'goToLatest'>,
) {
  const view = createWatchedState<TravelView>({ askedScope: {}, ...noSearch });
  let searchTimer: ReturnType<typeof setTimeout> | undefined;
  let scrollTimer: ReturnType<typeof setTimeout> | undefined;
  let highlightTimer: ReturnType<typeof setTimeout> | undefined;
  let jumpTimer: ReturnType<typeof setTimeout> | undefined;

  function askScope(askedScope: ChatScope, pendingJump?: { id: string }): void {
    clearTimeout(scrollTimer);
    clearTimeout(jumpTimer);
    if (pendingJump) jumpTimer = setTimeout(giveUpJump, JUMP_LIMIT);
    const { chatPage: page } = around().state;
    const sharedList = { windows: [windowGeneration(page)], list: listNumber(page, view.get()) };
    view.change({ askedScope, pendingJump, sharedList });
    around().remote?.setChatScope(askedScope);
  }

  /** The page with the message of a jump doesn't come, so the newest messages are asked for again. */
  function giveUpJump(): void {
    if (!view.get().pendingJump) return;
    around().toast(NEEDS_CONNECTION);
    askScope({});
  }

  /** Ends a search or a jump, and asks the server for the newest page. */
  function reset(): void {
    clearTimeout(searchTimer);
    view.change(noSearch);
    askScope({});
  }

  /** Goes back to the newest messages, without mounting another list for them (`listNumber`). */
  function askNewest(): void {
    askScope({});
    const { chatPage: page } = around().state;
    if (!page || sameChatScope(page.scope, {})) return;
    const shown = windowGeneration(page);
    const sharedList = { windows: [shown, shown + 1], list: listNumber(page, view.get()) };
    view.change({ sharedList });
  }

  function jumpTo(id: string): void {
    const { state, visibleMessages, remote, offline, toast } = around();
    clearTimeout(scrollTimer);
    clearTimeout(highlightTimer);
    view.change({ highlight: undefined });

    const found = whereabouts(state, visibleMessages, id);
    if (typeof found === 'object') showMessage(found);
    else if (found === 'gone') toast('Исходное сообщение удалено. Цитата осталась.');
    else if (found === 'hidden') toast('Это событие больше не показывается в диалоге. Цитата сохранена.');
    else if (offline || !remote) toast(NEEDS_CONNECTION);
    else {
      clearTimeout(searchTimer);
      view.change(noSearch);
      following.letGo();
      askScope({ anchor: id }, { id });
    }
  }

  function showMessage({ id, scope }: { id: string; scope: ChatScope }): void {
    const { askedScope } = view.get();
    const { chatPage: page } = around().state;
    const readsOnHere = scope === page?.scope && askedScope.direction && !askedScope.query;
    clearTimeout(searchTimer);
    if (!readsOnHere && !sameChatScope(scope, askedScope)) {
      if (sameChatScope(scope, {})) askNewest();
      else askScope(scope);
    }
    following.letGo();
    view.change({ ...noSearch, pendingJump: undefined, highlight: { id } });
    scrollTimer = setTimeout(() => around().scrollToMessage(id), 0);
    highlightTimer = setTimeout(() => view.change({ highlight: undefined }), HIGHLIGHT);
  }

  function pageArrived(): void {
    const { state, visibleMessages, toast } = around();
    const { pendingJump, askedScope } = view.get();
    if (!pendingJump || !state.chatPage || !sameChatScope(state.chatPage.scope, askedScope)) return;
    const found = whereabouts(state, visibleMessages, pendingJump.id);
    if (typeof found === 'object') showMessage(found);
    else {
      toast('Исходное сообщение удалено или недоступно.');
      askScope({});
    }
  }

  return {
    view,
    reset,
    jumpTo,
    giveUpJump,
    pageArrived,

    toggleSearch(): void {
      const { searchOpen } = view.get();
      reset();
      view.change({ searchOpen: !searchOpen });
    },

    searchFor(searchText: string): void {
      clearTimeout(searchTimer);
      view.change({ searchText, pendingJump: undefined });
      const query = cutText(searchQuery(searchText), LONGEST_QUERY);
      if (query) searchTimer = setTimeout(() => askScope({ query }), SEARCH_WAIT);
      else askScope({});
    },

    /** Called when the reader is near an end of the loaded messages. Asks once for the next page at that end. */
    pageEdge(direction: HistoryEdge): void {
      const { state, remote, active } = around();
      const { pendingJump, askedScope } = view.get();
      const page = state.chatPage;
      if (!active || !remote || pendingJump || !page?.[direction]) return;
      const anchor = page.ids.at(direction === 'older' ? 0 : -1);
      if (!anchor || !sameChatScope(page.scope, askedScope)) return;
      const { query } = page.scope;
      const scope = { anchor, direction, ...(query && { query }) };
      // This same page was asked for last, and has come. Asking again would bring nothing new.
      if (sameChatScope(scope, askedScope)) return;
      view.change({ askedScope: scope });
      remote.setChatScope(scope);
    },

    goToLatest(): void {
      askNewest();
      following.goToLatest();
    },

    /** The first press jumps to the pinned message that the header shows, and each further press to the next one. */
    nextPin(pins: readonly ChatPin[]): void {
      const { selectedPin } = view.get();
      const target = pins[(pins.findIndex(({ id }) => id === selectedPin) + 1) % pins.length];
      if (!target) return;
      view.change({ selectedPin: target.id });
      jumpTo(target.id);
    },

    stop(): void {
      clearTimeout(highlightTimer);
      view.change({ highlight: undefined });
      reset();
    },
  };
}
