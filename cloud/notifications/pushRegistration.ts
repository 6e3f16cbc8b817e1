import type { SupabaseClient } from '@supabase/supabase-js';
import { retryDelay } from '@/cloud/client/retryDelay';
import { withAccountDeadline } from '@/cloud/client/sessionValidity';
import { timeLimit } from '@/cloud/client/timeLimit';
import { createTurns } from '@/domain/base/turns';
import type { DevicePushToken, PushService } from '@/platform/notifications/notificationTypes';
import type { KeyValueStore } from '@/platform/storage/storageTypes';
import type { CloudCall } from '@/store/functionContract';

export type PushServices = {
  call: CloudCall;
  /** Asks the server to forget a token, whether or not anybody is signed in. */
  withdraw(token: string): Promise<unknown>;
  storage: KeyValueStore;
  push: PushService;
  isAllowed(): Promise<boolean>;
  ensureAndroidNotificationChannel(): Promise<void>;
  projectId: string;
};

export type PushResult = 'registered' | 'denied';

type Job = {
  owner: string;
  epoch: number;
  /** A token that the system has announced, and that this job hasn't registered yet. */
  next?: DevicePushToken;
  result: Promise<PushResult>;
};

export const PUSH_TOKEN_KEY = 'brenta-push-token';
/** The token of somebody who has signed out. "" once the server has forgotten it, and the push service hasn't yet. */
export const LEFT_TOKEN_KEY = 'brenta-push-token-left';

const keyOf = ({ type, data }: DevicePushToken) => `${type}:${JSON.stringify(data)}`;

/**
 * Tells the server how to reach this device, for whoever is signed in. Registrations and withdrawals of push tokens run
 * one after the other. Otherwise a late registration could bring back the notices of somebody who has signed out.
 */
export function createPushRegistration(services: PushServices) {
  const { call, storage, push, projectId } = services;
  /** Rises when another user signs in, and when the user signs out. Jobs that began before that are given up. */
  let epoch = 0;
  let blocked: string | undefined;
  let watched: string | undefined;
  let lastKey: string | undefined;
  let known: { key: string; token: string } | undefined;
  let registered: { owner: string; token: string } | undefined;
  /** Whether the server surely knows the token in `registered`. If so, the same token isn't sent again. */
  let upToDate = false;
  const inTurn = createTurns();
  const jobs = new Map<string, Job>();

  const isValid = (job: Job) => job.epoch === epoch && job.owner !== blocked;
  const storedToken = async () => (await storage.getItem(PUSH_TOKEN_KEY)) || undefined;

  async function work(job: Job): Promise<PushResult> {
    if (!isValid(job)) return 'denied';
    if (!push.isAvailable) throw new Error('PUSH_NEEDS_BUILD');
    await services.ensureAndroidNotificationChannel();
    if (!(await services.isAllowed())) {
      const token = await storedToken();
      upToDate = false;
      if (token && isValid(job)) await call('push_remove', { token }, job.owner);
      return 'denied';
    }
    if (!projectId) throw new Error('PUSH_NOT_CONFIGURED');
    while (isValid(job)) if (await register(job)) return 'registered';
    return 'denied';
  }

  /**
   * Registers the latest token. Answers false when a newer token has come meanwhile, or the job isn't valid any more.
   */
  async function register(job: Job): Promise<boolean> {
    const device = takeNext(job) ?? (await push.deviceToken());
    const latest = takeNext(job) ?? device;
    const key = keyOf(latest);
    lastKey = key;
    if (known?.key !== key) known = { key, token: await push.pushToken(latest, projectId) };
    const { token } = known;

    if (!isValid(job)) return false;
    if (upToDate && registered?.owner === job.owner && registered.token === token) return !job.next;
    const previous = await storedToken();
    if (!isValid(job)) return false;
    const previousToken = previous === token ? undefined : previous;
    await call('push_token', { token, metricsPlatform: latest.type, previousToken }, job.owner);
    registered = { owner: job.owner, token };
    if (!isValid(job)) return false;
    upToDate = true;
    await storage.setItem(PUSH_TOKEN_KEY, token);
    if (!isValid(job)) return false;
    await storage.removeItem(LEFT_TOKEN_KEY);
    if (job.next && keyOf(job.next) === key) job.next = undefined;
    return !job.next;
  }

  function takeNext(job: Job): DevicePushToken | undefined {
    const { next } = job;
    job.next = undefined;
    return next;
  }

  /** @param device the token to begin with, when the system has just announced one */
  function start(owner: string, device?: DevicePushToken): Promise<PushResult> {
    const running = jobs.get(owner);
    if (running && isValid(running)) {
      if (device) running.next = device;
      return running.result;
    }
    const job: Job = { owner, epoch, next: device, result: Promise.resolve('denied') };
    job.result = inTurn(() => work(job)).finally(() => {
      if (jobs.get(owner) === job) jobs.delete(owner);
    });
    jobs.set(owner, job);
    return job.result;
  }

  /**
   * Makes the token of a user who has signed out useless. Otherwise the partner's messages would go on showing on a
   * phone that may be lent or sold. Both the server and the push service are told, since either may be out of reach.
   * This is repeated until both have answered, also after a restart.
   *
   * After that, the user who is signed in now is registered anew, since their token may have been withdrawn as well.
   */
  async function withdrawLeftToken(attempt = 0): Promise<void> {
    const work = async () => {
      const token = await storage.getItem(LEFT_TOKEN_KEY);
      if (typeof token !== 'string') return;
      known = undefined;
      const told = await Promise.allSettled([
        token && services.withdraw(token).then(() => storage.setItem(LEFT_TOKEN_KEY, '')),
        withAccountDeadline(push.forgetDeviceToken()),
      ]);
      for (const answer of told) if (answer.status === 'rejected') throw answer.reason;
      await storage.removeItem(PUSH_TOKEN_KEY);
      await storage.removeItem(LEFT_TOKEN_KEY);
      if (watched && watched !== blocked) start(watched).catch(() => {});
    };
    await inTurn(work).catch(() => void setTimeout(withdrawLeftToken, retryDelay(attempt), attempt + 1));
  }

  void withdrawLeftToken();

  return {
    registerPush: async (owner: string): Promise<PushResult> => (owner === blocked ? 'denied' : start(owner)),

    /** Registers the user again whenever the token changes, and tells how that went. */
    watchPushToken(owner: string, callback: (result: PushResult) => void): () => void {
      if (owner !== watched) epoch += 1;
      watched = owner;
      upToDate = false;
      if (owner === blocked) blocked = undefined;
      return push.watchDeviceToken((device) => {
        const key = keyOf(device);
        if (owner === blocked || key === lastKey) return;
        lastKey = key;
        start(owner, device).then(callback, () => {});
      });
    },

    /**
     * For a user who signs out: ends their registrations, and answers the token that was registered for them since the
     * application started.
     *
     * @param owner "" when the application has started and nobody is signed in
     */
    flushPushRegistration(owner: string): Promise<string | undefined> {
      blocked = owner;
      epoch += 1;
      const note = async () => {
        // The server may know this token even if its answer to the registration was lost.
        const token = known?.token ?? (await storedToken());
        if (owner || token) await storage.setItem(LEFT_TOKEN_KEY, token ?? '');
      };
      // The token is stored at once, and not only after the running registrations: the application may be closed before
      // those have ended.
      const noted = note();
      const left = inTurn(async () => {
        await noted;
        return registered?.owner === owner ? registered.token : undefined;
      });
      void withdrawLeftToken();
      return left;
    },
  };
}

const WITHDRAWAL_LIMIT = 20_000;

/**
 * Makes a function that asks the server to forget a push token. Unlike `cloudCall`, it works when nobody is signed in.
 */
export const createWithdrawal =
  (getClient: () => SupabaseClient | undefined): PushServices['withdraw'] =>
  async (token) => {
    const limit = timeLimit(WITHDRAWAL_LIMIT);
    const body = { operation: 'push_remove', token };
    const reply = await getClient()?.functions.invoke('brenta', { body, signal: limit.signal });
    limit.clear();
    if (reply?.error) throw reply.error;
  };
