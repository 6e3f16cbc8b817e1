import type { Session, SupabaseClient } from '@supabase/supabase-js';
import { serverNow } from '@/domain/base/clocks';
import { UNREADABLE, type Unreadable } from '@/platform/storage/storageTypes';
import { confirmedSessionFailure, persistedSession } from './sessionValidity';

/**
 * Refreshes of the session that outlast the network. The auth client remembers a failed one for a minute, and ends
 * the session after some; so it never hears that one was lost. Whoever needs the session is told at once, and the
 * next who needs it has the same refresh sent again.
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

  /** Ends when somebody needs the session again. */
  function needed(): Promise<void> {
    for (const tell of [...waiting]) tell();
    return new Promise((resolve) => {
      sendAgain = resolve;
    });
  }

  /** What the auth client answers, or "NETWORK_UNAVAILABLE" as soon as the refresh that it takes is lost. */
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
        // An old token that is used late would end the session for every window of the browser.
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
     * Ends whatever is under way, for a session that the device has just forgotten. Later the auth client would take the end
     * of it for that of a sign-in that has begun meanwhile.
     */
    leave(): void {
      left.abort();
      left = new AbortController();
      sendAgain?.();
      sendAgain = undefined;
    },

    /** From now on nobody waits for this client longer than the network does. */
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
          // It is refreshed a while before its end, and good until then.
          const session = await stored();
          if (!session?.expires_at || session.expires_at * 1000 <= serverNow()) throw error;
          return { data: { session }, error: null };
        }
      };
    },
  };
}

/**
 * Only the sign-in service ends a session, and it says why. Without a reason it is somebody else who answers: a gateway
 * whose bill is open, or the sign-in page of a hotel's network.
 */
const saysEnded = ({ code, error_code }: Record<string, unknown>) =>
  [code, error_code].some((reason) => confirmedSessionFailure({ code: reason }));

const answer = (status: number, body: object) => new Response(JSON.stringify(body), { status });
