import { createClient, type Session, type SupabaseClient } from '@supabase/supabase-js';
import { deviceNow, hearServerTime } from '@/domain/base/clocks';
import type { Lifecycle } from '@/platform/running/lifecycle';
import type { KeyValueStore } from '@/platform/storage/storageTypes';
import { chunkedStorage } from './chunkedStorage';
import {
  type CloudProject,
  isCloudConfigured,
  serverAddress,
  sessionKey,
  withoutSlash,
} from './cloudProject';
import type { FirstScreen } from './firstScreen';
import { createLastingRefresh } from './lastingRefresh';
import { lastingSession } from './lastingSession';
import { movingFetch } from './movingFetch';
import { retryDelay } from './retryDelay';
import { persistedSession } from './sessionValidity';
import { timeLimit } from './timeLimit';

export type CloudDevice = {
  project: CloudProject;
  /** Takes short texts only, so `chunkedStorage` cuts longer ones into pieces. */
  secureStorage: KeyValueStore;
  watchLifecycle(listener: (state: Lifecycle) => void): () => void;
  WebSocket: SocketConstructor;
  firstScreen?: Pick<FirstScreen, 'drawn'>;
};

type Realtime = NonNullable<NonNullable<Parameters<typeof createClient>[2]>['realtime']>;
type SocketConstructor = NonNullable<Realtime['transport']>;

const AUTH_LIMIT = 20_000;

/** The connection of one device to its cloud project. */
export function openCloud(device: CloudDevice) {
  const { project, secureStorage, watchLifecycle, WebSocket, firstScreen } = device;
  const configured = isCloudConfigured(project);
  const storage = lastingSession(chunkedStorage(secureStorage));
  const storageKey = sessionKey(project);
  let client: SupabaseClient | undefined;

  const send: typeof fetch = (address, init) => fetch(serverAddress(project, `${address}`), init);
  const sendCalmly: typeof fetch = async (address, init) => {
    const sent = deviceNow();
    const reply = await movingFetch(serverAddress(project, `${address}`), init);
    hearServerTime(reply.headers, sent);
    await firstScreen?.drawn();
    return reply;
  };
  /** `fetch` with a time limit. The auth client sets none. */
  const sendInTime: typeof fetch = async (address, init) => {
    const limit = timeLimit(AUTH_LIMIT, init?.signal);
    try {
      const reply = await send(address, { ...init, signal: limit.signal });
      const { status, statusText, headers } = reply;
      return new Response(withoutEnd(await reply.text()) || null, { status, statusText, headers });
    } finally {
      limit.clear();
    }
  };
  const storedSession = async () => persistedSession(await storage.getItem(storageKey));
  const refresh = createLastingRefresh(sendInTime, storedSession);
  const sendAuth: typeof fetch = (address, init) =>
    `${address}`.includes('grant_type=refresh_token')
      ? refresh.fetch(`${address}`, init)
      : sendInTime(address, init);

  /** The cloud client calls this with `new` in place of `WebSocket`. So it can't be an arrow function. */
  function Socket(address: string | URL, protocols?: string | string[]) {
    return new WebSocket(serverAddress(project, `${address}`), protocols);
  }
  const realtime = {
    transport: Socket as unknown as SocketConstructor,
    reconnectAfterMs: (tries: number) => retryDelay(tries - 1),
  };

  function connect(): SupabaseClient {
    const created = createClient(withoutSlash(project.address), project.key, {
      auth: {
        storage,
        storageKey,
        persistSession: true,
        autoRefreshToken: true,
        detectSessionInUrl: false,
        flowType: 'pkce',
      },
      global: {
        fetch: (address, init) => (`${address}`.includes('/auth/v1/') ? sendAuth : sendCalmly)(address, init),
      },
      realtime,
    });
    refresh.watch(created.auth);
    watchLifecycle((state) => {
      if (state === 'active') created.auth.startAutoRefresh();
      else created.auth.stopAutoRefresh();
    });
    return created;
  }

  return {
    getCloudClient(): SupabaseClient | undefined {
      if (configured) client ??= connect();
      return client;
    },

    /** A client for one errand, such as a new password: it leaves the person's own session alone. */
    createTemporaryAuthClient(): SupabaseClient {
      if (!configured) throw new Error('CLOUD_NOT_CONFIGURED');
      return createClient(withoutSlash(project.address), project.key, {
        auth: {
          storageKey: 'kernomo-email-recovery',
          persistSession: false,
          autoRefreshToken: false,
          detectSessionInUrl: false,
        },
        global: { fetch: sendInTime },
        realtime,
      });
    },

    /** The session as it is stored on the device. Neither the auth client nor the server is asked. */
    async readPersistedCloudSession(): Promise<Session | undefined> {
      return configured ? storedSession() : undefined;
    },

    /**
     * Removes the session from this device, without telling the server. Answers false if the stored copy couldn't be
     * removed, as on a device without free space.
     */
    async forgetCloudSession(): Promise<boolean> {
      if (configured) await storage.removeItem(storageKey);
      refresh.leave();
      return !storage.isRefused(storageKey);
    },
  };
}

/**
 * Takes `expires_at` out of a session. It is a time by the server's clock, but the auth client compares it with the
 * phone's. If that is far ahead, even a new session would count as over, and be refreshed for every call. Without the
 * field, the client adds the length of the session to the phone's own time.
 */
function withoutEnd(text: string): string {
  if (!text.includes('"expires_at"')) return text;
  try {
    const { expires_at: _end, ...session } = JSON.parse(text);
    return JSON.stringify(session);
  } catch {
    return text;
  }
}
