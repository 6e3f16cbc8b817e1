import type { Session } from '@supabase/supabase-js';

/** The codes by which the server says that a session has ended. After any other failure the session is kept. */
const endings = new Set([
  'refresh_token_not_found',
  'refresh_token_already_used',
  'invalid_refresh_token',
  'session_not_found',
  'session_expired',
  'user_not_found',
  'user_banned',
  // The service answers a valid request with this when it was restored from a backup that is older than the session.
  'validation_failed',
]);

export function confirmedSessionFailure(error: unknown): boolean {
  return endings.has(failureCode(error));
}

/** The code in an error of the sign-in service, or "" when the error has none. */
export function failureCode(error: unknown): string {
  if (typeof error !== 'object' || !error) return '';
  const { code, name } = error as { code?: unknown; name?: unknown };
  if (typeof code === 'string') return code;
  // For a missing session the auth client has an error class of its own, without the code.
  return name === 'AuthSessionMissingError' ? 'session_not_found' : '';
}

/** The session as the auth client has stored it, if it can be used. */
export function persistedSession(text: string | null | undefined): Session | undefined {
  try {
    const session = JSON.parse(text || 'null');
    const needed = [session?.user?.id, session?.access_token, session?.refresh_token];
    return needed.every((value) => typeof value === 'string' && value) ? session : undefined;
  } catch {
    return undefined;
  }
}

export type SessionRestore = {
  /** Reads the session that is stored on the device. */
  read(): Promise<Session | undefined>;
  /** Asks the auth client for the session. That may take a request to the server. */
  resolve(): Promise<{ data: { session: Session | null }; error: unknown }>;
  /** Takes the session over. Without one, nobody is signed in. */
  apply(session?: Session): void;
  /** Called when the server says that the session has ended. */
  expired?(): void;
  /** Called when the session could not be checked, such as without a connection. */
  pending(error: unknown): void;
  /** False when something newer, such as a sign-out, has decided who is signed in. Then the restore changes nothing. */
  active(): boolean;
};

/** Brings a signed-in person back at once, without waiting for the network, and then checks the session. */
export async function restoreAccountSession(restore: SessionRestore): Promise<void> {
  const { read, resolve, apply, expired, pending, active } = restore;
  try {
    const copy = await read();
    if (!active()) return;
    if (copy) apply(copy);
  } catch (error) {
    if (!active()) return;
    pending(error);
  }

  let session: Session | null = null;
  let failure: unknown;
  try {
    const { data, error } = await resolve();
    session = data.session;
    failure = error;
  } catch (error) {
    failure = error;
  }
  if (!active()) return;
  if (session) return apply(session);
  const ended = confirmedSessionFailure(failure);
  if (failure && !ended) return pending(failure);
  if (ended) expired?.();
  apply();
}

/** Waits for the promise, but fails with "AUTH_TIMEOUT" when it takes too long. The work behind the promise goes on. */
export function withAccountDeadline<Result>(
  promise: Promise<Result>,
  milliseconds = 20_000,
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout>;
  const deadline = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error('AUTH_TIMEOUT')), milliseconds);
  });
  return Promise.race([promise, deadline]).finally(() => clearTimeout(timer));
}

const listeners = new Set<(userId: string) => void>();

/** Calls the listener with the user's id when a call to the server finds that their session has ended. */
export function watchSessionFailure(listener: (userId: string) => void): () => void {
  // A new function for each call: so a listener that was added twice can be removed once.
  const entry = (userId: string) => listener(userId);
  listeners.add(entry);
  return () => {
    listeners.delete(entry);
  };
}

export function reportSessionFailure(userId?: string): void {
  if (userId) for (const listener of [...listeners]) listener(userId);
}
