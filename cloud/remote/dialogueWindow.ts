import type { ChatPage, ChatScope } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import type { DialogueAction, StoreAction } from '@/store/actions';
import { CHAT_CACHE_LIMIT, type ChatHistoryCache } from '@/store/dialogue/chatHistoryCache';
import { type ChatWindow, newestIds, reconcileChatWindow, sameChatScope } from '@/store/dialogue/chatWindow';
import { reduceDialogue } from '@/store/dialogue/dialogueReducer';

const TAIL = 50;

/** Whether an action can change older messages than those on the page with which the server answers. */
const reachesBack = (action: StoreAction): action is DialogueAction =>
  ['MESSAGE_DELETE', 'MESSAGE_REACT', 'MESSAGE_LINK_PREVIEW', 'CHAT_READ'].includes(action.type);

type ShownPage = ChatPage & { windowGeneration: number };

/**
 * Rises when a page of messages comes that doesn't adjoin those on the screen. The list on the screen then starts anew.
 */
export function windowGeneration(page: ChatPage | undefined): number {
  return (page as ShownPage | undefined)?.windowGeneration ?? 0;
}

/**
 * The part of the dialogue that this device has. After a start, that is the copy that an earlier run has left. The
 * pages that the server sends are then joined to it.
 *
 * @param owner user, pair and person, joined by colons
 */
export function createDialogueWindow(owner: string, copy?: ChatHistoryCache) {
  let window: ChatWindow | undefined;
  /** The window comes from the device's copy, and the server hasn't said yet which of its messages still exist. */
  let unchecked = false;
  let asked: string[] = [];
  /**
   * The ids of the messages that the server has yet to check: whether they still exist, and are the same. A request
   * asks only about a limited number of them.
   */
  let toAsk: string[] = [];

  /** Gives `state` with all messages that the device has of the dialogue, not only those of the server's page. */
  function show(state: PairState): PairState {
    const page = state.chatPage;
    if (!page) return state;
    if (unchecked && !page.checkedIds && window?.page?.revision !== page.revision) {
      window = undefined;
      unchecked = false;
    }
    if (page.checkedIds) unchecked = false;
    const isChanged = window?.page?.revision !== page.revision;
    window = reconcileChatWindow(window, owner, state);
    const told = new Set([...asked, ...state.messages.map(({ id }) => id)]);
    toAsk = (isChanged ? heldIds(page.scope) : toAsk).filter((id) => !told.has(id));
    const { messages, chatRead, generation } = window;
    const chatPage: ShownPage = { ...(window.page ?? page), windowGeneration: generation };
    const shown = { ...state, messages, chatRead, chatPage };
    copy?.save(shown);
    return shown;
  }

  /**
   * The ids of the messages about which the server is asked whether they still exist and are the same. These are all
   * that this device has or, while the person looks at the newest part of the dialogue, only the messages of that part.
   */
  const heldIds = (scope: ChatScope): string[] =>
    sameChatScope(scope, {}) ? newestIds(window?.page) : (window?.messages.map(({ id }) => id) ?? []);

  return {
    show,

    /** Begins with the device's copy. Gives the state to show until the server answers. */
    async restore(seed: PairState, stillWanted: () => boolean): Promise<PairState> {
      const stored = await copy?.load();
      const page = seed.chatPage;
      if (!stored || !page || !stillWanted()) return seed;
      const { ids, messages, chatRead, older, revision } = stored;
      const newest: ChatPage = { ...page, scope: {}, ids, tail: [], older, newer: false, revision };
      unchecked = true;
      window = { owner, generation: 0, page: newest, messages, chatRead };
      if (revision !== page.revision) return seed;
      if (page.scope.anchor === undefined && !page.scope.query) return show(seed);
      const { checkedIds: _checked, ...chatPage } = newest;
      return show({ ...seed, messages, chatRead, chatPage: { ...chatPage, tail: ids.slice(-TAIL) } });
    },

    /** The ids of the messages about which the next request asks whether they still exist and haven't changed. */
    historyIds(scope: ChatScope): string[] {
      const goesOn = toAsk.length > 0 && !sameChatScope(scope, {});
      asked = (goesOn ? toAsk : heldIds(scope)).slice(-CHAT_CACHE_LIMIT);
      return asked;
    },

    /** Whether the server has yet to be asked about some messages since the dialogue last changed. */
    hasMoreToAsk: () => toAsk.length > 0,

    /** Whether the messages on this device come from another revision of the dialogue than `state`. */
    isBehind: (state: PairState) =>
      window !== undefined && window.page?.revision !== state.chatPage?.revision,

    /** Applies a confirmed action to the older messages on this device, since the server's reply leaves those out. */
    apply(action: StoreAction, state: PairState): void {
      if (!window || !reachesBack(action)) return;
      const { messages, chatRead, page } = window;
      const after = reduceDialogue({ ...state, messages, chatRead, chatPage: page }, action);
      window = { ...window, messages: after.messages, chatRead: after.chatRead, page: after.chatPage };
    },

    flush: () => copy?.flush(),
  };
}
