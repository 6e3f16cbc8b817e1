import type { Session } from '@supabase/supabase-js';
import { acceptedSnapshot, isOlder } from '@/cloud/client/accountSnapshot';
import type { RemoteStore } from '@/cloud/remote/remoteStore';
import { restoreSections } from '@/cloud/remote/restoreSections';
import { createWatchedState } from '@/domain/base/watchedState';
import type { AccountPair, AccountSnapshot } from '@/domain/records/account';
import { orNothing } from '@/platform/storage/storageTypes';
import { accountError } from './accountErrors';
import type { AccountServices, PairedCloud } from './accountServices';
import { sameCachedSnapshot } from './snapshotCache';
import { createSnapshotKeeper } from './snapshotKeeper';

export type AccountState = {
  session?: Session;
  /** It is known whether somebody is signed in. */
  resolved: boolean;
  /** What the screens show of the account. It is always that of the session's user. */
  snapshot?: AccountSnapshot;
  /** The account is being loaded, and the screens have nothing of it to show yet. */
  loading: boolean;
  /** Why the account couldn't be loaded, as a text for the person. Empty if nothing went wrong. */
  error: string;
  /** Why the person is signed out though they never asked for it. */
  authNotice: string;
  /** The person was signed out by deleting the account. */
  deleted: boolean;
  /** An invitation that the person has followed and not accepted yet. */
  pendingCode: string;
  /** Rises with every invitation that is followed, also with the same one once more. */
  timesFollowed: number;
  /** True from the moment when the person should be asked to allow notifications until they have answered. */
  promptAsked: boolean;
  /** Sends the pair's actions to the server, and brings its state. Missing without a pair. */
  remote?: RemoteStore;
};

export type AccountCore = ReturnType<typeof createAccountCore>;

export const scopeKey = (userId: string) => `kernomo-pair-scope:${userId}`;

/** The key of a notice that says that the person has a partner. Only one of these shows at a time. */
export const connectedKey = (pairId: string) => `pair-connected:${pairId}`;

/** What the person last saw of their pair. `tellOfPair` compares it with the pair as it is now. */
type KnownPair = {
  id: string;
  connected: boolean;
  hasInvited: boolean;
  partner?: string | null;
} & Pick<AccountPair, 'companion' | 'isNew'>;

const knownPair = ({ pair, invitation }: Partial<AccountSnapshot> = {}): KnownPair | undefined =>
  pair && {
    id: pair.id,
    connected: pair.connected,
    hasInvited: invitation !== undefined,
    partner: pair.partner?.nickname,
    companion: pair.companion,
    isNew: pair.isNew,
  };

/**
 * Loads the account of the signed-in user, and keeps what is shown of it. All work here asks after each wait whether it
 * is still `wanted`: a late answer must not reach another user, or another pair of the same user.
 */
export function createAccountCore(services: AccountServices) {
  const { call, storage, firstScreen, setCloudMedia, reportDiagnostic } = services;
  const state = createWatchedState<AccountState>({
    resolved: false,
    loading: true,
    error: '',
    authNotice: '',
    deleted: false,
    pendingCode: '',
    timesFollowed: 0,
    promptAsked: false,
  });
  /** The user whose account is loaded, shown and kept here. */
  let owner: string | undefined;
  /** Rises whenever the requests that are under way become obsolete. */
  let epoch = 0;
  /** The last snapshot that came from the server, never the cached one. */
  let base: AccountSnapshot | undefined;
  /**
   * The user's highest `pair_scope_version` so far. It rises when they get into another pair, so a snapshot with a
   * lower one is out of date.
   */
  let knownScope = 0;
  /** Finds the media that are fetched first. It is set when the code that only a pair needs has been loaded. */
  let recentMedia: PairedCloud['recentDialogueMedia'] = () => [];
  /**
   * The pair that the person saw last, as long as no snapshot is shown. By it, `acceptSnapshot` finds out whether a
   * partner has joined or left.
   */
  let before: KnownPair | undefined;
  let loadingAccount: { wanted: () => boolean; promise: Promise<void> } | undefined;
  const answerListeners = new Set<() => void>();
  const cache = createSnapshotKeeper(
    storage,
    () => reportDiagnostic('cache_write_failed'),
    services.windows,
    services.takeEarlyCopy,
  );

  /**
   * Returns a check to call after each wait. It answers false if the user or their pair has changed since: what was
   * loaded must not be shown then.
   */
  function wanted(): () => boolean {
    const [user, since] = [owner, epoch];
    return () => user === owner && since === epoch;
  }

  /** Drops what is shown, and makes the core ignore the replies to all requests that are still under way. */
  function drop(): void {
    epoch += 1;
    base = undefined;
    cache.discard();
    setCloudMedia(null);
    before = knownPair(state.get().snapshot) ?? before;
    state.change({ snapshot: undefined });
  }

  function setOwner(userId: string | undefined): void {
    owner = userId;
    drop();
    before = undefined;
    services.setDiagnosticOwner(userId ?? null);
  }

  // Loading the account from the server or from the device

  /**
   * Asks the server for the account. Calls during a request that is still under way share that request.
   *
   * @param calmly true if the device's copy is on the screen, so that the person can act already. If the reply to an
   * action brings a newer snapshot meanwhile, that one is kept
   */
  function refresh(calmly = false): Promise<void> {
    if (!owner) return Promise.resolve();
    if (loadingAccount?.wanted()) return loadingAccount.promise;
    const promise = load(owner, wanted(), calmly).finally(() => {
      if (loadingAccount?.promise === promise) loadingAccount = undefined;
    });
    loadingAccount = { wanted: wanted(), promise };
    return promise;
  }

  /**
   * Loads the account after the pair has changed. A request that is already under way may still bring the former state,
   * so this waits for its end, and asks again.
   */
  async function refreshOnceMore(): Promise<void> {
    if (loadingAccount?.wanted()) await loadingAccount.promise.catch(() => {});
    await refresh();
  }

  async function load(userId: string, stillWanted: () => boolean, calmly: boolean): Promise<void> {
    try {
      const before = base;
      let snapshot = await bootstrap(userId);
      // If an action was sent during `bootstrap`, its reply may have brought a newer snapshot. Then that one is kept.
      if (calmly && base && base !== before && !isOlder(base, snapshot)) snapshot = base;
      const timezone = services.timeZone();
      if (stillWanted() && snapshot.profile.timezone !== timezone) {
        snapshot = await call('profile', { timezone }, userId);
      }
      if (!stillWanted()) return;
      acceptSnapshot(snapshot);
      state.change({ error: '' });
    } catch (error) {
      if (stillWanted()) state.change({ error: accountError(error) });
      throw error;
    }
  }

  /** Asks the server for the account. Of the pair's state, the server sends only what the device doesn't have. */
  async function bootstrap(userId: string): Promise<AccountSnapshot> {
    const { snapshot: shown } = state.get();
    const { pair, sectionTags: tags } = shown ?? {};
    if (!pair || !tags) return call('bootstrap', {}, userId);
    const known = {
      pairId: pair.id,
      sectionTags: tags,
      knownTag: shown?.stateTag,
      knownMediaTag: shown?.mediaTag,
      changeSupport: true,
    };
    const reply = await call('bootstrap', known, userId);
    try {
      return restoreSections(reply, shown && { snapshot: shown, tags });
    } catch {
      // The changes don't fit what the device has, so everything is asked for.
      return call('bootstrap', {}, userId);
    }
  }

  /** Loads the account anew, after `pause` if there is one. The screens wait meanwhile. */
  async function reload(pause?: Promise<void>): Promise<void> {
    const stillWanted = wanted();
    state.change({ loading: true });
    await pause;
    try {
      if (stillWanted()) await refresh();
    } finally {
      if (stillWanted()) state.change({ loading: false });
    }
  }

  /** The start for a user: first what the device remembers, then what the server says. */
  async function open(userId: string): Promise<void> {
    const stillWanted = wanted();
    knownScope = 0;
    state.change({ loading: true });
    const shows = await showCopy(userId, stillWanted);
    await refresh(shows).catch(async () => {
      // The server is out of reach, so the copy on the device is tried again. At first the disk may have been busy.
      if (!shows && stillWanted()) await showCopy(userId, stillWanted);
    });
    if (stillWanted()) state.change({ loading: false });
  }

  /** Shows the account as it is stored on the device. Answers false when there is nothing to show. */
  async function showCopy(userId: string, stillWanted: () => boolean): Promise<boolean> {
    const [cached, scope] = await Promise.all([
      cache.read(userId),
      storage.getItem(scopeKey(userId)).then(orNothing),
    ]);
    if (!stillWanted()) return false;
    knownScope = Math.max(knownScope, Number(scope) || 0);
    let shows = false;
    try {
      shows = cached !== undefined && acceptSnapshot(cached, false);
      if (shows && cached?.pair && cached.profile.setup_step === 'done') firstScreen.isBeingDrawn();
      if (shows) state.change({ loading: false });
    } catch {
      // `acceptSnapshot` fails if the copy names a collection of activities that this application doesn't have. Then
      // the account is shown only when the server has sent it.
    }
    // A copy that isn't shown may be of a pair that has ended since. When the server's snapshot comes, `acceptSnapshot`
    // compares it with `before`, and tells the person.
    if (!shows) before = knownPair(cached);
    return shows;
  }

  /**
   * Stores the version of the user's pair and role that the server has announced. Snapshots of an earlier version are
   * refused.
   */
  function raiseScope(userId: string, revision: number): void {
    knownScope = Math.max(knownScope, revision);
    storage.setItem(scopeKey(userId), `${knownScope}`).catch(() => reportDiagnostic('cache_write_failed'));
  }

  // Showing a loaded account, and telling the person if a partner has come or gone

  /**
   * Takes in a snapshot, whether from the server or from the device. Answers false when it isn't shown, because it is
   * out of date or of another user.
   *
   * @param full false for the device's own copy
   * @param mediaUrls the addresses of media. Unlike those in the snapshot, they include the media of older messages
   */
  function acceptSnapshot(
    incoming: AccountSnapshot,
    full = true,
    mediaUrls?: Readonly<Record<string, string>>,
  ): boolean {
    const accepted = takeIn(incoming, full, mediaUrls);
    if (accepted && full) for (const listener of [...answerListeners]) listener();
    return accepted;
  }

  function takeIn(
    incoming: AccountSnapshot,
    full: boolean,
    mediaUrls?: Readonly<Record<string, string>>,
  ): boolean {
    const shown = state.get().snapshot;
    const next = acceptedSnapshot({ incoming, userId: owner, knownScope, shown });
    if (!next) return false;
    if (full) base = next;
    services.beginWithZone(next.profile.id, next.profile.timezone);
    // The server's replies may arrive out of order. From now on, those with an earlier `pair_scope_version` are
    // refused.
    knownScope = Math.max(knownScope, Number(next.profile.pair_scope_version) || 0);
    const userId = next.profile.id;
    const media = () => {
      const { messages = [] } = next.state ?? {};
      setCloudMedia(userId, mediaUrls ?? next.mediaUrls, recentMedia(messages, next.state));
    };
    if (next === shown) {
      if (mediaUrls) media();
      return true;
    }
    if (!shown || shown.state !== next.state || shown.mediaUrls !== next.mediaUrls) media();
    state.change({ snapshot: next });
    // The notice about a partner who has joined or left comes only after `state.change`: if the person is in another
    // pair now, that change removes all notices.
    const known = shown ? knownPair(shown) : full ? before : undefined;
    if (known && next.pair) tellOfPair(known, next.pair);
    if (shown) reportNews(shown, next);
    if (full) before = undefined;
    if (full && !sameCachedSnapshot(shown, next)) cache.keep(next);
    return true;
  }

  function tellOfPartner(pairId: string): void {
    reportDiagnostic('pair_connected');
    services.notices?.push('Ваш партнёр теперь с вами в «Kerno».', {
      key: connectedKey(pairId),
      duration: 5000,
      kind: 'success',
    });
  }

  /**
   * Tells the person by a notice if a partner has joined or left. `known` is the pair that they last saw. `pair` is the
   * one in which they are now, which may be another.
   */
  function tellOfPair(known: KnownPair, pair: AccountPair): void {
    const isSame = pair.id === known.id;
    // Only the person who has invited is told that the partner has joined: the one who has accepted knows it already.
    if (pair.connected && !known.connected && (isSame || known.hasInvited)) tellOfPartner(pair.id);
    if (!known.connected) return;
    const parted = `Ты и ${known.partner || 'партнёр'} больше не пара.`;
    const told = { key: `pair-left:${pair.id}`, duration: 8000 };
    if (pair.connected) {
      // While this device heard nothing, the partner has gone and somebody else has joined.
      const isAnother = known.companion && pair.companion && known.companion !== pair.companion;
      if (isAnother)
        services.notices?.push(
          `${parted} Теперь с тобой ${pair.partner?.nickname || 'другой партнёр'}.`,
          told,
        );
      return;
    }
    // These texts don't say who has left: it may have been this person, on another device.
    let left = '';
    const isPast = pair.companion !== undefined && !pair.isNew;
    if (pair.companion === known.companion) {
      // This is still the pair of the two. With a word from only one of them it isn't a common past, but not as before
      // they met either.
      if (isPast) left = ' Общая история осталась здесь.';
    } else if (known.isNew || isPast) {
      // In any other case the person has left a common past, and what they had brought has stayed there.
      left = ' У тебя всё, как было до этого.';
    }
    services.notices?.push(parted + left, told);
  }

  function reportNews(shown: AccountSnapshot, next: AccountSnapshot): void {
    const [before, after] = [shown.state, next.state];
    if (!before || !after || before === after) return;
    const role = next.pair?.role ?? 'me';
    const mood = after.moods[role];
    if (mood && mood.value !== before.moods[role]?.value) reportDiagnostic('mood_saved');
    const organised = ({ scenarioSessions }: typeof after) =>
      scenarioSessions.filter(({ organizer }) => organizer === role).length;
    if (organised(after) > organised(before)) reportDiagnostic('activity_proposed');
  }

  return {
    state,
    owner: () => owner,
    wanted,
    setOwner,
    drop,
    /** For a person who has just left the pair on this device: they needn't be told that it is over. */
    forgetPartner(): void {
      before = undefined;
    },
    open,
    refresh: () => refresh(),
    refreshOnceMore,
    reload,
    raiseScope,
    acceptSnapshot,
    /** Calls the listener after every answer of the server, also when it has changed nothing. */
    watchAnswers(listener: () => void): () => void {
      answerListeners.add(listener);
      return () => {
        answerListeners.delete(listener);
      };
    },
    setRecentMedia(find: typeof recentMedia): void {
      recentMedia = find;
    },
    /** The last snapshot that came from the server. */
    base: () => base,
    /** Writes the device's copy now, if that is still to do. Ends when nothing is being written any more. */
    writeCache: cache.flush,
    removeCache: cache.remove,
  };
}
