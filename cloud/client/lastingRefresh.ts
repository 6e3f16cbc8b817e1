import type { Session, SupabaseClient } from '@supabase/supabase-js';
import { serverNow } from '@/domain/base/clocks';
import { UNREADABLE, type Unreadable } from '@/platform/storage/storageTypes';
import { confirmedSessionFailure, persistedSession } from './sessionValidity';

/**
 * Keeps the session when its refresh fails, unless the sign-in service says that the session has ended. The auth client
 * might also end it when a gateway refuses the refresh. So the client never gets such a refusal, and waits.
 *
 * The calls of `getSession` that wait for the refresh then get the stored session. If that isn't valid any more, they
 * fail with "NETWORK_UNAVAILABLE". The next call of `getSession` has the refresh sent again.
 */
export function createLastingRefresh(send: typeof fetch, stored: () => Promise<Session | undefined>) {
  const waiting = new Set<() => void>();
  let sendAgain: (() => void) | undefined;
  let left = new AbortController();

  async function attempt(...request: Parameters<typeof fetch>): Promise<Response | undefined> {
    try {
      const reply = await send(...request);
      const text = await reply.clone().text();
      return persistedSession(text) || saysEnded(JSON.parse(text)) ? reply : undefined;
    } catch {
      return undefined;
    }
  }

  /** Tells all who wait for the session that its refresh got lost. Resolves when somebody needs the session again. */
  function needed(): Promise<void> {
    for (const tell of [...waiting]) tell();
    return new Promise((resolve) => {
      sendAgain = resolve;
    });
  }

  /** Gives the auth client's answer, or fails with "NETWORK_UNAVAILABLE" as soon as the refresh behind it gets lost. */
  async function orLost<Result>(ask: () => Promise<Result>): Promise<Result> {
    let tell = () => {};
    const lost = new Promise<never>((_resolve, reject) => {
      tell = () => reject(new Error('NETWORK_UNAVAILABLE'));
      waiting.add(tell);
    });
    sendAgain?.();
    sendAgain = undefined;
    try {
      return await Promise.race([ask(), lost]);
    } finally {
      waiting.delete(tell);
    }
  }

  return {
    /** In place of `fetch`, for the requests that refresh a session. */
    async fetch(address: string, init?: RequestInit): Promise<Response> {
      const { refresh_token: token } = JSON.parse(`${init?.body}`);
      const { signal } = left;
      while (true) {
        const reply = await attempt(address, { ...init, signal });
        if (reply) return reply;
        // Another window of the browser may have refreshed the session by now. Then this token is an old one, and
        // sending it once more would end the session for all windows. So the stored session is read first.
        let session: Session | undefined | Unreadable = UNREADABLE;
        while (session === UNREADABLE) {
          if (!signal.aborted) await needed();
          session = await stored().catch((): Unreadable => UNREADABLE);
        }
        if (!session) return answer(403, { error_code: 'session_not_found', msg: 'Signed out meanwhile' });
        if (session.refresh_token !== token) return answer(200, session);
      }
    },

    /**
     * To be called when the session was removed from the device. Has a waiting refresh fail now. If it failed later,
     * the auth client might delete the secret of a new Google sign-in.
     */
    leave(): void {
      left.abort();
      left = new AbortController();
      sendAgain?.();
      sendAgain = undefined;
    },

    /** Changes the auth client: if the connection is lost while it renews the session, its callers get an error at once. */
    watch(auth: SupabaseClient['auth']): void {
      const ask = auth.getSession.bind(auth);
      const renew = auth.refreshSession.bind(auth);
      auth.refreshSession = (current) => orLost(() => renew(current));
      auth.getSession = async () => {
        try {
          const result = await orLost(ask);
          if (!result.error) return result;
          // Another window may have stored a newer session meanwhile.
          const newer = await orLost(ask);
          return newer.data.session ? newer : result;
        } catch (error) {
          // A session is refreshed some time before it ends. Until then the stored one is still good.
          const session = await stored();
          if (!session?.expires_at || session.expires_at * 1000 <= serverNow()) throw error;
          return { data: { session }, error: null };
        }
      };
    },
  };
}

/**
 * Only the sign-in service ends a session, and it says why. An answer without a reason comes from somewhere else, such
 * as the sign-in page of a hotel's network.
 */
const saysEnded = ({ code, error_code }: Record<string, unknown>) =>
  [code, error_code].some((reason) => confirmedSessionFailure({ code: reason }));

const answer = (status: number, body: object) => new Response(JSON.stringify(body), { status });
