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
  /** The server is out of reach. */
  offline: boolean;
  toast(text: string): void;
  scrollToMessage(id: string): void;
};

type TravelView = {
  askedScope: ChatScope;
  /** A message whose page has been asked for. */
  pendingJump?: { id: string };
  searchOpen: boolean;
  searchText: string;
  /** A new one for every jump, also to the same message. */
  highlight?: { id: string };
  selectedPin?: string;
  /** The list that these windows of the dialogue share: see `listNumber`. */
  sharedList?: { windows: readonly number[]; list: number };
};

export type HistoryTravel = ReturnType<typeof createHistoryTravel>;

/** A debounce: the server is not asked at every letter. */
const SEARCH_WAIT = 250;
const LONGEST_QUERY = 200;
const HIGHLIGHT = 1800;
/** A jump whose page takes longer is given up: the reader is at something else by then. */
const JUMP_LIMIT = 10_000;
const NEEDS_CONNECTION = 'Чтобы перейти к сообщению, нужна связь.';

const noSearch = { searchOpen: false, searchText: '' };

/** The pin that the bar shows. */
export const shownPin = (pins: readonly ChatPin[], selected?: string): ChatPin | undefined =>
  pins.find(({ id }) => id === selected) ?? pins[0];

/**
 * Tells one list on the screen from the next, which begins at its newest end. Each window of the dialogue has its own. But
 * whoever goes to the newest messages has them before their page comes, and may be reading elsewhere by then.
 */
export function listNumber(
  page: ChatPage | undefined,
  { sharedList }: Pick<TravelView, 'sharedList'>,
): number {
  const generation = windowGeneration(page);
  return sharedList?.windows.includes(generation) ? sharedList.list : generation;
}

/**
 * The ways through the history: page by page, by a search, by a jump, and back to the newest end. Whether it stays at
 * that end is up to `scrollFollowing`, which also says who does what.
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

  /** The page doesn't come. */
  function giveUpJump(): void {
    if (!view.get().pendingJump) return;
    around().toast(NEEDS_CONNECTION);
    askScope({});
  }

  /** Leaves the search and all that was asked for: the newest page is wanted. */
  function reset(): void {
    clearTimeout(searchTimer);
    view.change(noSearch);
    askScope({});
  }

  /** The newest messages show before their page comes, in the list that is there. */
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

    /** Asks once for each page that has come. */
    pageEdge(direction: HistoryEdge): void {
      const { state, remote, active } = around();
      const { pendingJump, askedScope } = view.get();
      const page = state.chatPage;
      if (!active || !remote || pendingJump || !page?.[direction]) return;
      const anchor = page.ids.at(direction === 'older' ? 0 : -1);
      if (!anchor || !sameChatScope(page.scope, askedScope)) return;
      const { query } = page.scope;
      const scope = { anchor, direction, ...(query && { query }) };
      // A search says that there is more at an end where it has found nothing more.
      if (sameChatScope(scope, askedScope)) return;
      view.change({ askedScope: scope });
      remote.setChatScope(scope);
    },

    goToLatest(): void {
      askNewest();
      following.goToLatest();
    },

    /** The first press shows the pin on the bar, and each further one the next. */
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
