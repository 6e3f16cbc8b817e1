import type { Session } from '@supabase/supabase-js';

/** When a session has really ended. After any other failure it is kept, and tried again later. */
const endings = new Set([
  'refresh_token_not_found',
  'refresh_token_already_used',
  'invalid_refresh_token',
  'session_not_found',
  'session_expired',
  'user_not_found',
  'user_banned',
  // What a refresh sends is always sound, but the service was brought back from a backup, and its sessions are older.
  'validation_failed',
]);

export function confirmedSessionFailure(error: unknown): boolean {
  return endings.has(failureCode(error));
}

/** The code of the sign-in service; "" when there is none. */
export function failureCode(error: unknown): string {
  if (typeof error !== 'object' || !error) return '';
  const { code, name } = error as { code?: unknown; name?: unknown };
  if (typeof code === 'string') return code;
  // The client has an error of its own for this one, and takes the code away.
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
  /** The device's copy. */
  read(): Promise<Session | undefined>;
  /** What the auth client says, which may have to ask the server. */
  resolve(): Promise<{ data: { session: Session | null }; error: unknown }>;
  /** Nothing means signed out. */
  apply(session?: Session): void;
  /** The session has ended by itself. */
  expired?(): void;
  /** The session could not be checked. */
  pending(error: unknown): void;
  /** Whether the restore still matters. */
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

/** The promise, or the failure "AUTH_TIMEOUT". What is waited for goes on. */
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

/** Hears of users whose session turned out to have ended while somebody was using it. */
export function watchSessionFailure(listener: (userId: string) => void): () => void {
  // A function of its own for each call, so that one of two equal listeners can go.
  const entry = (userId: string) => listener(userId);
  listeners.add(entry);
  return () => {
    listeners.delete(entry);
  };
}

export function reportSessionFailure(userId?: string): void {
  if (userId) for (const listener of [...listeners]) listener(userId);
}
