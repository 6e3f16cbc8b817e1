import { isOlder } from '@/cloud/client/accountSnapshot';
import { type ForegroundPolling, POLLING_WHILE_TOLD, type Polling } from '@/cloud/client/foregroundPolling';
import type { WatchRow } from '@/cloud/client/rowWatch';
import { mediaAddresses } from '@/cloud/media/mediaAddresses';
import { serverNow } from '@/domain/base/clocks';
import type { Person } from '@/domain/base/common';
import { createTurns } from '@/domain/base/turns';
import type { AccountSnapshot } from '@/domain/records/account';
import type { ChatScope } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { type ChatStorage, createChatHistoryCache } from '@/store/dialogue/chatHistoryCache';
import { sameChatScope } from '@/store/dialogue/chatWindow';
import type { CloudCall, PairReply, PairRequest } from '@/store/functionContract';
import { actionPayload } from './actionPayload';
import { createDialogueWindow } from './dialogueWindow';
import { createPairSignals } from './pairSignals';
import { restoreSections, type SnapshotBase } from './restoreSections';

export type RemoteStoreServices = {
  call: CloudCall;
  watchRow: WatchRow;
  uploadActionMedia(action: StoreAction, userId: string): Promise<StoreAction>;
  foregroundPolling: ForegroundPolling;
  watchWebConnectionRecovery(resume: () => void): () => void;
};

/** The link of one user, in one pair and role, to the server. */
export type RemoteStore = {
  userId: string;
  pairId: string;
  person: Person;
  /** Gives `seed` with the messages that this device has stored. It is shown until the server answers. */
  restore(seed: PairState): Promise<PairState>;
  /** Has the server send this part of the dialogue from now on, and asks for it at once. */
  setChatScope(scope: ChatScope): void;
  read(signal: AbortSignal): Promise<PairState>;
  uploadAction(action: StoreAction): Promise<StoreAction>;
  /** Applied once for each id, however often it is sent. */
  send(operationId: string, action: StoreAction): Promise<PairState>;
  /**
   * From now on, the server's replies bring the details of this game, too, until the returned function is called. With
   * `now`, the server is asked at once.
   */
  watchGame(gameId: string, now?: boolean): () => void;
  /**
   * To be called while a screen waits for the partner, until the returned function is called. If the server can't
   * signal changes, it is then asked more often.
   */
  watchPartnerUpdates(): () => void;
  /** Calls `refresh` when the partner may have changed something, `recover` when the connection may be back. */
  subscribe(refresh: () => void, recover?: () => void): () => void;
};

export type MakeRemoteStore = (
  userId: string,
  pairId: string,
  person: Person,
  /** Receives every accepted snapshot, with addresses for all media that the device shows. */
  onSnapshot: (snapshot: AccountSnapshot, mediaUrls: Record<string, string>) => void,
  /** Gives the snapshot that `cloud/account` has or is just loading, so that this store needn't ask for it, too. */
  fullSnapshot?: () => Promise<AccountSnapshot>,
  storage?: ChatStorage,
  /** Called when the server says that the user is in another pair by now. */
  onPairReset?: () => void,
  /** The snapshot that the screens show already. The server's first reply then brings only what has changed since. */
  kept?: AccountSnapshot,
) => RemoteStore;

const POLLING = 15_000;
const WAITING_POLLING = 4_000;
const SOONEST_EXPIRY = 1_000;
/** The longest delay that `setTimeout` takes. */
const LATEST_EXPIRY = 2_147_483_647;
const REMEMBERED_OPERATIONS = 256;

type SentAction = { operationId: string; action: StoreAction };

export function createRemoteStoreMaker(services: RemoteStoreServices): MakeRemoteStore {
  return (userId, pairId, person, onSnapshot, fullSnapshot, storage, onPairReset, kept) => {
    const owner = [userId, pairId, person].join(':');
    const dialogue = createDialogueWindow(owner, storage && createChatHistoryCache(storage, owner));
    let base: SnapshotBase | undefined = kept?.state &&
      kept.sectionTags && { snapshot: kept, tags: kept.sectionTags };
    /**
     * Whether a first state has come, from `fullSnapshot` or from the server. After that, every read asks the server.
     */
    let heard = false;
    let scope: ChatScope = {};
    /** Rises whenever `scope` changes. A reply to an earlier request is then about another part of the dialogue. */
    let scopeGeneration = 0;
    const inTurn = createTurns();
    let firstSnapshot: Promise<AccountSnapshot> | undefined;
    const appliedOperations = new Set<string>();
    let mediaUrls: Record<string, string> = {};

    /** How many screens watch a game, by its id. */
    const watchedGames = new Map<string, number>();
    let partnerWatchers = 0;
    let stopped = false;
    let polling: Polling | undefined;
    let connected = false;
    let expiry: ReturnType<typeof setTimeout> | undefined;

    const refresh = () => polling?.refresh();
    const signals = createPairSignals(refresh);

    // Sending actions to the server, and asking it for the pair's state

    function request(): PairRequest {
      return {
        pairId,
        chatScope: { ...scope },
        chatHistoryIds: dialogue.historyIds(scope),
        gameSessionIds: [...watchedGames.keys()],
        sectionTags: base?.tags ?? {},
        knownMediaTag: base?.snapshot.mediaTag,
        changeSupport: true,
      };
    }

    async function ask(sent: SentAction | undefined, signal?: AbortSignal): Promise<PairReply> {
      const known = request();
      try {
        if (!sent) {
          return await services.call(
            'state',
            { ...known, knownTag: base?.snapshot.stateTag },
            userId,
            signal,
          );
        }
        const gameSessionIds = [...new Set([...known.gameSessionIds, ...gamesIn(sent.action)])];
        return await services.call('action', { ...sent, ...known, gameSessionIds }, userId, signal);
      } catch (error) {
        const code = error instanceof Error ? error.message : '';
        if (code === 'PAIR_CHANGED' || code === 'PAIR_CLIENT_UPDATE_REQUIRED') onPairReset?.();
        throw error;
      }
    }

    /**
     * Sends the action, if there is one, and asks for the state. When the person has turned to another part of the
     * dialogue meanwhile, that part is asked for without sending the action again.
     */
    async function perform(action?: SentAction, signal?: AbortSignal): Promise<PairState> {
      let sent = action;
      let answered = false;
      signals.requestBegins();
      try {
        while (!isOver(signal)) {
          const known = base;
          const asked = { scope, generation: scopeGeneration, announced: signals.announced() };
          const reply = await ask(sent, signal);
          if (isOver(signal)) break;
          const snapshot = checked(restored(reply, known), known, asked.scope);
          if (sent) confirm(sent, snapshot, known);
          sent = undefined;
          signals.cover(snapshot.signalRevision, asked.announced);
          // `fullSnapshot` may have answered during this request. If its snapshot is newer than this reply, the server
          // is asked anew.
          heard = true;
          if (base && base !== known && isOlder(snapshot, base.snapshot)) continue;
          base = { snapshot, tags: snapshot.sectionTags ?? {} };
          if (asked.generation !== scopeGeneration) continue;
          answered = true;
          return show(snapshot);
        }
        throw new Error('REFRESH_CANCELLED');
      } finally {
        signals.requestEnds(answered);
      }
    }

    const isOver = (signal?: AbortSignal) => stopped || Boolean(signal?.aborted);

    // Checking the server's replies, and taking over the state in them

    function restored(reply: PairReply, known: SnapshotBase | undefined): AccountSnapshot {
      checkAccount(reply);
      return restoreSections(reply, known);
    }

    function checkAccount({ profile, pair }: AccountSnapshot): void {
      if (profile.id !== userId || pair?.id !== pairId || pair.role !== person) {
        throw new Error('ACCOUNT_CHANGED');
      }
    }

    function checked(snapshot: AccountSnapshot, known?: SnapshotBase, asked?: ChatScope): CompleteSnapshot {
      const { state } = snapshot;
      if (state?.activePerson !== person) throw new Error('INVALID_SNAPSHOT_BASE');
      if (known && isOlder(snapshot, known.snapshot)) throw new Error('INVALID_SNAPSHOT_REVISION');
      if (asked && state.chatPage && !sameChatScope(state.chatPage.scope, asked)) {
        throw new Error('INVALID_CHAT_WINDOW');
      }
      return { ...snapshot, state };
    }

    /** An action that is sent again after a lost reply must not change the dialogue twice. */
    function confirm({ operationId, action }: SentAction, snapshot: CompleteSnapshot, known?: SnapshotBase) {
      if (appliedOperations.has(operationId)) return;
      if (!known || isOlder(known.snapshot, snapshot)) dialogue.apply(action, snapshot.state);
      appliedOperations.add(operationId);
      const [oldest] = appliedOperations;
      if (oldest !== undefined && appliedOperations.size > REMEMBERED_OPERATIONS)
        appliedOperations.delete(oldest);
    }

    function show(snapshot: CompleteSnapshot): PairState {
      scheduleExpiry();
      const shown = dialogue.show(snapshot.state);
      mediaUrls = mediaAddresses(snapshot.mediaUrls, shown.messages, mediaUrls);
      onSnapshot(snapshot, mediaUrls);
      if (dialogue.hasMoreToAsk()) refresh();
      return shown;
    }

    /** If `stateTag` begins with a time in milliseconds, the server is asked for a newer state at that time. */
    function scheduleExpiry(): void {
      clearTimeout(expiry);
      const [, time] = /^(\d{13})\./.exec(base?.snapshot.stateTag ?? '') ?? [];
      if (!time || !polling) return;
      const wait = Math.min(LATEST_EXPIRY, Math.max(SOONEST_EXPIRY, Number(time) - serverNow()));
      expiry = setTimeout(refresh, wait);
    }

    /** Makes the snapshot from `fullSnapshot` the new `base`, unless `base` is newer. Gives the newer of the two. */
    async function takeFirst(full: () => Promise<AccountSnapshot>): Promise<CompleteSnapshot> {
      firstSnapshot ??= full().finally(() => {
        firstSnapshot = undefined;
      });
      const snapshot = await firstSnapshot;
      checkAccount(snapshot);
      const complete = checked(snapshot);
      heard = true;
      if (!base || !isOlder(complete, base.snapshot)) {
        base = { snapshot: complete, tags: complete.sectionTags ?? {} };
        signals.cover(complete.signalRevision);
        scheduleExpiry();
      }
      return base.snapshot as CompleteSnapshot;
    }

    async function send(sent: SentAction): Promise<PairState> {
      // As long as this device has no state (`base`), the server would answer with the whole one. So the action first
      // waits for `fullSnapshot`, and is sent all the same if that fails.
      if (!base && fullSnapshot && !stopped) await takeFirst(fullSnapshot).catch(() => {});
      return perform(sent);
    }

    /** The first read. It mostly needs no request of its own, since the snapshot from `fullSnapshot` is enough. */
    async function readFirst(full: () => Promise<AccountSnapshot>, signal: AbortSignal): Promise<PairState> {
      let answered = false;
      signals.requestBegins();
      try {
        const current = await takeFirst(full);
        if (isOver(signal)) throw new Error('REFRESH_CANCELLED');
        const asksForMore = Object.values(scope).some((value) => value !== undefined);
        const shown =
          asksForMore || watchedGames.size || dialogue.isBehind(current.state)
            ? await inTurn(() => perform(undefined, signal))
            : show(current);
        answered = true;
        return shown;
      } finally {
        signals.requestEnds(answered);
      }
    }

    // Watching for changes on the server

    function updateInterval(): void {
      const waiting = partnerWatchers ? WAITING_POLLING : POLLING;
      polling?.setIntervalMs(connected ? POLLING_WHILE_TOLD : waiting);
    }

    function subscribe(onRefresh: () => void, onRecover = onRefresh): () => void {
      stopped = false;
      connected = false;
      const poller = services.foregroundPolling(
        onRefresh,
        partnerWatchers ? WAITING_POLLING : POLLING,
        onRecover,
      );
      polling = poller;
      scheduleExpiry();
      const stopListening = services.watchRow({
        name: `pair:${pairId}:${userId}`,
        table: 'pair_revisions',
        filter: `pair_id=eq.${pairId}`,
        changed: ({ revision }) => signals.announce(revision),
        connected: (up) => {
          connected = up;
          updateInterval();
          // Changes that were announced without a connection are not announced again, so the server is asked now.
          if (up) poller.recover();
        },
      });
      const stopWatching = services.watchWebConnectionRecovery(poller.recover);
      return () => {
        dialogue.flush();
        stopped = true;
        polling = undefined;
        clearTimeout(expiry);
        stopWatching();
        poller.stop();
        stopListening();
      };
    }

    return {
      userId,
      pairId,
      person,
      restore: (seed) => dialogue.restore(seed, () => !stopped),
      setChatScope(next) {
        if (JSON.stringify(next) === JSON.stringify(scope)) return;
        scope = { ...next };
        scopeGeneration += 1;
        refresh();
      },
      read: (signal) =>
        heard || !fullSnapshot ? inTurn(() => perform(undefined, signal)) : readFirst(fullSnapshot, signal),
      uploadAction: (action) => services.uploadActionMedia(action, userId),
      send: (operationId, action) => inTurn(() => send({ operationId, action: actionPayload(action) })),
      watchGame(gameId, now = false) {
        watchedGames.set(gameId, (watchedGames.get(gameId) ?? 0) + 1);
        if (now) refresh();
        return once(() => {
          const left = (watchedGames.get(gameId) ?? 1) - 1;
          if (left) watchedGames.set(gameId, left);
          else watchedGames.delete(gameId);
        });
      },
      watchPartnerUpdates() {
        partnerWatchers += 1;
        updateInterval();
        return once(() => {
          partnerWatchers -= 1;
          updateInterval();
        });
      },
      subscribe,
    };
  };
}

type CompleteSnapshot = AccountSnapshot & { state: PairState };

/** The games that an action is about: their details come with its reply. */
function gamesIn(action: StoreAction): string[] {
  const moves = action.type === 'LOCAL_GAME_ACTIONS' ? action.actions : [action];
  return moves.flatMap((move) => {
    const id = 'id' in move ? move.id : undefined;
    return /^(?:GUESS_|TABLE_GAME_)/.test(move.type) && typeof id === 'string' ? id : [];
  });
}

function once(work: () => void): () => void {
  let done = false;
  return () => {
    if (!done) work();
    done = true;
  };
}
