import type { LifecycleWatch } from '@/cloud/client/foregroundPolling';
import { orNetworkFailure } from '@/cloud/client/networkFailure';
import { uploadKey } from '@/cloud/media/uploads';
import { createSyncQueue, type SyncQueue } from '@/cloud/outbox/outbox';
import { blockedBy, isPermanent, type OutboxItem, type SyncStatus } from '@/cloud/outbox/outboxItems';
import { outboxKey } from '@/cloud/outbox/outboxKey';
import type { RemoteStore } from '@/cloud/remote/remoteStore';
import { isSameAnswer } from '@/domain/activities/answeredQuestions';
import { serverNow } from '@/domain/base/clocks';
import { createWatchedState } from '@/domain/base/watchedState';
import { sessionDraftKey } from '@/domain/recommendation/questionPool';
import type { PairState } from '@/domain/records/pairState';
import { clearAnswerDraft } from '@/features/activities/answers/answerDrafts';
import { noteOf } from '@/features/space/leftWords';
import { createDeviceOverlay } from '@/host/device/deviceOverlay';
import { applyDeviceAction, createDeviceValues } from '@/host/device/deviceValues';
import { foregroundActions, outgoingActionTime } from '@/host/state/foregroundActions';
import { createOptimisticState } from '@/host/state/optimisticState';
import { canonicalActivityAnswer } from '@/host/state/submissionPhase';
import { whenIdle } from '@/platform/running/whenIdle';
import type { OtherWindows } from '@/platform/storage/openWindows';
import { type DeviceStorage, orNothing } from '@/platform/storage/storageTypes';
import { isForAnybody, isForPartner, meaningOf } from '@/store/actionMeanings';
import type { ActionOf, StoreAction } from '@/store/actions';
import { isDeletion, isTooLate, withSeen } from '@/store/deletions';
import { isLocalGameAction, localGameCheckpoint } from '@/store/localGames';
import { reducer } from '@/store/reducer';
import { type Late, lateAnswer } from '@/store/sessions/arrivedAnswer';
import { notDeleted } from '@/ui/sync/fate';
import { refusalNotice } from '@/ui/sync/refusal';
import type { Sync } from '@/ui/sync/syncContext';
import { bringAlong, type Company, isCouple, keepForLater, noteCompany } from './begunAlone';

export type PairStoreServices = {
  storage: DeviceStorage;
  foreground: LifecycleWatch;
  windows?: OtherWindows;
  /** Whether the device knows that it has no network at all. */
  isCutOff?(): boolean;
  /** A random id for a new item of the outbox. */
  id(): string;
  /** Shows a notice, unless somebody else has signed in by now. */
  toast(text: string): void;
  /** Who the partner is, and whether they have joined. Undefined if it isn't known, or the user is in another pair. */
  pair(): Company | undefined;
  /** Asks this person to allow notifications. Called when they have done something that the partner will answer. */
  askNotifications(): void;
  reportDiagnostic(code: 'outbox_unreadable' | 'sync_retry' | 'sync_rejected'): void;
  trackAnalyticsAction(action: StoreAction): void;
  trackActivityMetrics(before: PairState, after: PairState, action: StoreAction): void;
};

export type PairStoreView = {
  /** All that the device has kept has been read, so the person can begin. Once true, it stays so. */
  ready: boolean;
  /** The start has failed. Another one may succeed. */
  failed: boolean;
  /** Includes what the person has done on this device and the server doesn't have yet. */
  state: PairState;
  /** The server has sent the pair's state. Until then, the screens may show an older one from the device. */
  heardOfServer: boolean;
  /** Rises with every change of this view. */
  change: number;
  /**
   * The view as it was before the last changes, if these may be drawn a little later since nobody on this device waits for
   * them: the partner has done something, or time has passed.
   */
  beforeNews?: PairStoreView;
};

const diagnostics: Readonly<Record<string, 'sync_retry' | 'outbox_unreadable'>> = {
  SYNC_RETRY: 'sync_retry',
  OUTBOX_UNREADABLE: 'outbox_unreadable',
};

/** A returning connection is reported several times. Reports within so many milliseconds lead to a single `recover`. */
const RECOVERY_DELAY = 150;
const TICK = 60_000;
/**
 * Milliseconds after the last swiped card until the screens learn which cards the person has seen. So they aren't drawn
 * again at every swipe.
 */
const CALM = 1000;
/** If an answer is sent later than this, in milliseconds, the person may have left the screen where they gave it. */
const AWAY = 3000;

/** `dispatch` ignores these, since no screen may send them: they change who somebody is, or everything at once. */
const foreign = new Set<StoreAction['type']>(['PERSON', 'RESET', 'PROFILE', 'HYDRATE']);

/** The waiting actions that the person took. Read marks don't count: the device sends them by itself. */
const ownIds = (items: readonly OutboxItem[]) =>
  items.flatMap(({ id, action }) => (action.type === 'CHAT_READ' ? [] : id)).join();

/** Whether an answer is sent late, so that the person may have left its screen. */
const hasWaited = (action: StoreAction): action is ActionOf<'SCENARIO_ANSWER'> =>
  action.type === 'SCENARIO_ANSWER' && serverNow() - Number(action.now) > AWAY;

/** Whether a newer version of this answer waits to be sent. */
const isReworded = (id: string, action: StoreAction, items: readonly OutboxItem[]) =>
  action.type === 'SCENARIO_ANSWER' &&
  items.some(({ id: other, action: next }) => {
    const isAnswer = next.type === 'SCENARIO_ANSWER' && other !== id;
    return isAnswer && next.id === action.id && next.cardId === action.cardId;
  });

/**
 * The state with what time alone changes: points fade away, and a mood ends with its day. No action is sent for that,
 * since the server works it out by itself.
 */
function aged(state: PairState): PairState {
  const now = serverNow();
  return reducer(reducer(state, { type: 'HEART_TICK', now }), { type: 'MOOD_TICK', now });
}

/**
 * The state of a pair on the device of one of its members, with optimistic updates: what is done here shows at once and
 * waits in the outbox for the server. Whatever the server sends meanwhile, the waiting actions are applied to it again.
 */
export function createPairStore(
  { userId, pairId, person }: Pick<RemoteStore, 'userId' | 'pairId' | 'person'>,
  seed: PairState,
  services: PairStoreServices,
) {
  const { storage, foreground, reportDiagnostic } = services;
  const place = { userId, pairId, person };
  const deviceValues = createDeviceValues(storage, userId, pairId, person);
  const overlaid = createDeviceOverlay(deviceValues, person);
  // With a long outbox, `optimisticState` may put off its work. It calls this function when the work is due.
  const optimisticState = createOptimisticState(person, reducer, () => {
    const { items, status } = sync.get();
    if (outbox) publish([...items], status);
  });

  let confirmed = seed;
  let heardOfServer = false;
  /** `confirmed` with the waiting actions applied to it. */
  let optimistic: PairState = { ...seed, activePerson: person, hydrated: true };
  /** `optimistic` with what time alone has changed since. */
  let base = aged(optimistic);
  let outbox: SyncQueue | undefined;
  /** What the account has last told of the partner. */
  let company: Company | undefined;
  /** The partner, and whether the two are a couple, as `noteCompany` was last told. */
  let noted: string | undefined;
  /** True while `dispatch` puts something into the outbox that the person has just done. */
  let acting = false;
  /** Keys of the drafts that the person has opened or changed since they sent the answer. */
  const reworded = new Set<string>();

  const view = createWatchedState<PairStoreView>({
    ready: false,
    failed: false,
    state: overlaid(base),
    heardOfServer,
    change: 0,
  });
  const show = (news: boolean, changes: Partial<PairStoreView>) => {
    const before = view.get();
    const names = Object.keys(changes) as (keyof PairStoreView)[];
    if (names.every((name) => changes[name] === before[name])) return;
    const beforeNews = news ? (before.beforeNews ?? before) : undefined;
    view.change({ ...changes, beforeNews, change: before.change + 1 });
  };
  /** Not a part of `view`: it changes several times while a message is on its way, and few components show that. */
  const sync = createWatchedState<Sync>({
    confirmedState: confirmed,
    items: [],
    status: { phase: 'ready', pending: 0 },
    retry: async (isMeant) => outbox?.retry(isMeant && forPresentPartner(isMeant)),
    ask: async () => outbox?.ask(),
    discard: async (id) => outbox?.discard(id),
  });

  /** Picks what `isMeant`, and that without which it can't go. What was for a former partner is addressed anew. */
  function forPresentPartner(isMeant: (action: StoreAction) => boolean) {
    const { items } = sync.get();
    const picked = new Map<OutboxItem, StoreAction>();
    for (const item of items) {
      if (!isMeant(item.action)) continue;
      const refused = blockedBy(item, items) ?? item;
      const isFormer = refused.error === 'STALE_ACTION';
      for (const each of [item, refused]) picked.set(each, isFormer ? stamp(each.action) : each.action);
    }
    return (item: OutboxItem) => picked.get(item);
  }

  function passTime(): void {
    base = aged(base);
    show(true, { state: overlaid(base) });
  }

  function knownCompany(): Company | undefined {
    company = services.pair() ?? company;
    return company;
  }

  /**
   * When a partner has joined or left, notes that on the device. If the person is in another pair later, `bringAlong`
   * finds out by this note which of the actions that still wait to be sent were done alone.
   */
  function lookForPartner(items: OutboxItem[]): void {
    const known = knownCompany();
    if (!known) return;
    const now = `${isCouple(known)} ${known.companion}`;
    if (now === noted) return;
    noted = now;
    void noteCompany(storage, place, known, items);
  }

  function publish(items: OutboxItem[], status: SyncStatus): void {
    lookForPartner(items);
    const next = optimisticState(confirmed, items);
    if (next) {
      optimistic = next;
      base = aged(next);
    }
    const news = !acting && ownIds(items) === ownIds(sync.get().items);
    sync.change({ confirmedState: confirmed, items, status });
    show(news, { heardOfServer, ...(next && { state: overlaid(base) }) });
  }

  /**
   * Called when the server has taken an action. Removes the drafts that aren't needed any more: what was typed in a
   * round of a game once the next round has begun, and the text of an answer once it was sent.
   *
   * @param isOver the answer can't be changed any more, so its draft goes even if the person has opened it again
   */
  async function forgetDraft(action: StoreAction, { tableGames }: PairState, isOver: boolean): Promise<void> {
    if (action.type === 'TABLE_GAME_NEXT') {
      const { id, round } = action;
      if (tableGames.some((game) => game.id === id && game.round > round)) {
        deviceValues.set(`draft:table-game:${id}:${round}`, null);
      }
    }
    if (action.type === 'SCENARIO_ANSWER') {
      const { id, cardId, answer } = action;
      const key = sessionDraftKey(id, cardId);
      await deviceValues.load(`draft:${key}`);
      const isSent = isSameAnswer(answer, deviceValues.get(`draft:${key}`)?.trim());
      // If the person has opened the sent answer to change it, the draft is kept, even if nothing in it differs yet.
      if (isSent && (isOver || !reworded.has(key)))
        clearAnswerDraft({ dispatch, deviceValues }, key, person, true);
    }
  }

  /**
   * Works with the server until the returned function is called.
   *
   * @param known the newest state of the pair that the user's account has received. It is used until the server answers
   */
  function start(remote: RemoteStore, known: PairState): () => void {
    let live = true;
    let settled = false;
    let recovery: ReturnType<typeof setTimeout> | undefined;
    show(false, { failed: false });

    const queue = createSyncQueue<PairState>({
      key: outboxKey(place),
      storage,
      windows: services.windows,
      isCutOff: services.isCutOff,
      id: services.id,
      read: (signal) => orNetworkFailure(remote.read(signal)),
      upload: (action) => orNetworkFailure(remote.uploadAction(action)),
      async send(id, action, deletedSince) {
        const sent = deletedSince.length > 0 ? { ...action, deletedSince } : action;
        const state = await orNetworkFailure(
          remote.send(id, hasWaited(sent) ? { ...sent, first: true } : sent),
        );
        // If this outbox was stopped, the next one sends the action again. If the person has changed the answer since,
        // the changed answer is still to be sent. In both cases, all that follows here is done then.
        if (!live || isReworded(id, action, sync.get().items)) return state;
        const late: Late | undefined =
          isDeletion(action) && isTooLate(state, action) ? { notice: notDeleted } : lateAnswer(state, action);
        if (late) toast(late.notice);
        // The question took no more answers, so the words are kept as a note, with the id of the action that sent them.
        // If the application ends now, that action is sent once more, and saves the same note instead of a second one.
        if (late?.left) queue.enqueue(stamp({ type: 'NOTE_SAVE', note: { ...noteOf(late.left), id } }));
        // The draft is removed while the answer is still in the outbox. Afterwards `leftWords` would take the draft for
        // words that were never sent, and make a note of them.
        if (!late || late.left) await forgetDraft(action, state, late !== undefined);
        return state;
      },
      base(state) {
        confirmed = state;
        heardOfServer = true;
      },
      changed: (items, status) => live && publish(items, status),
      report(code, refused) {
        reportDiagnostic(diagnostics[code] ?? 'sync_rejected');
        // The refusal also shows beside the record (`NotSaved`), but people have mostly left that screen by now.
        if (isPermanent(code)) toast(refusalNotice(code, refused));
      },
    });
    outbox = queue;

    const beActive = () => {
      if (!settled) return;
      const actions = foregroundActions(view.get().state, serverNow(), services.pair()?.connected);
      for (const action of actions) queue.enqueue(action);
    };

    const begin = async () => {
      const restored = await remote.restore(known);
      if (!live) return;
      confirmed = restored;
      const { connected = false, companion } = knownCompany() ?? {};
      await bringAlong(storage, { ...place, connected, companion }, restored);
      if (!live) return;
      await queue.start();
    };
    const values = ['board-view', 'recent', 'recommendation-deck', 'begun-answers'].map(deviceValues.load);
    void Promise.all([begin(), ...values]).then(
      () => {
        if (!live) return;
        settled = true;
        show(false, { ready: true });
        beActive();
      },
      () => {
        if (!live) return;
        show(false, { failed: true });
        reportDiagnostic('outbox_unreadable');
      },
    );

    const relay = () => show(false, { state: overlaid(base) });
    // Debounced, or every swipe from one activity card to the next would redraw all screens. Which cards the person has
    // seen matters only when new ones are chosen.
    let relaySeen = () => {};
    const seen = () => {
      relaySeen();
      relaySeen = whenIdle(() => show(true, { state: overlaid(base) }), CALM);
    };
    const timer = setInterval(() => {
      passTime();
      if (foreground.lifecycle() === 'active') beActive();
    }, TICK);
    const ends = [
      remote.subscribe(
        () => void queue.flush(),
        () => {
          recovery ??= setTimeout(() => {
            recovery = undefined;
            queue.recover();
          }, RECOVERY_DELAY);
        },
      ),
      foreground.watchLifecycle((state) => (state === 'active' ? beActive() : queue.flushGames())),
      deviceValues.subscribe('board-view', relay),
      deviceValues.subscribe('recent', seen),
      () => relaySeen(),
    ];

    return () => {
      live = false;
      clearTimeout(recovery);
      clearInterval(timer);
      queue.stop();
      if (outbox === queue) outbox = undefined;
      for (const end of ends) end();
    };
  }

  function toast(text: string): void {
    if (outbox) services.toast(text);
  }

  function stamp(action: StoreAction): StoreAction {
    const known = knownCompany();
    const { companion: to, connected, isNew } = known ?? {};
    // If the person and a partner have parted before both had done something, messages are still addressed to that
    // partner, but a secret date or a note, for example, is for the next one.
    const isForNext = isNew && !connected && (!isForPartner(action) || isForAnybody(action));
    const whose = to && !isForNext ? { to } : known && ({ alone: true } as const);
    return { ...outgoingActionTime(action), ...whose };
  }

  function dispatch(action: StoreAction): void {
    const { ready, state } = view.get();
    if (!ready || foreign.has(action.type)) return;
    if (action.type === 'QUESTION_DRAFT') reworded.add(action.key);
    if (action.type === 'SCENARIO_ANSWER') reworded.delete(sessionDraftKey(action.id, action.cardId));
    if (applyDeviceAction(deviceValues, state, action)) return;
    if (action.type === 'HEART_TICK' || action.type === 'MOOD_TICK') {
      passTime();
      return;
    }
    if (!outbox) {
      // The user is in another pair by now, and an open editor saves its words only as it closes. They wait in the
      // outbox of the old pair.
      keepForLater(storage, place, { id: services.id(), action: stamp(action) });
      return;
    }

    services.trackAnalyticsAction(action);
    const before = optimistic;
    const waiting = sync.get().items.map((item) => item.action);
    const stamped = withSeen(stamp(action), confirmed, waiting, reducer);
    acting = stamped.type !== 'CHAT_READ';
    if (isLocalGameAction(state, stamped)) {
      const after = reducer(state, stamped);
      outbox.enqueue({ type: 'LOCAL_GAME_ACTIONS', actions: [stamped] }, localGameCheckpoint(after, stamped));
    } else outbox.enqueue(stamped);
    acting = false;
    // `enqueue` has called `publish`, so `optimistic` has the effect of the action by now.
    services.trackActivityMetrics(before, optimistic, stamped);
    if (meaningOf(stamped).expectsAnswer) services.askNotifications();
  }

  return {
    view: view.get,
    subscribe: view.subscribe,
    sync,
    deviceValues,
    start,
    dispatch,
    toast,
    resolveActivityAnswer: (answer: string) =>
      canonicalActivityAnswer(answer, async (uri) =>
        orNothing(await storage.getItem(uploadKey(userId, uri))),
      ),
  };
}
