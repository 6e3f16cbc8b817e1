import type { Session, SupabaseClient } from '@supabase/supabase-js';
import { type DeviceTime, timeSince } from '@/domain/base/clocks';
import { orThrow } from './authResult';

export type PasswordByCode = {
  /**
   * Sets the password of the account with this address, if the code is right.
   *
   * @param onlyFirst sets it only for a new account. One that existed before keeps its password, and `set` gives the
   * session that the code has opened.
   */
  set(email: string, code: string, password: string, onlyFirst?: boolean): Promise<Session | undefined>;
  /** Forgets the code that was accepted, and makes a `set` that is still running fail. */
  clear(): void;
};

export type PasswordByCodeServices = {
  /** Which of the mailed codes are accepted: "email" takes all of them, and "recovery" all but those of a sign-up. */
  type: 'email' | 'recovery';
  requireSignedOut(): Promise<void>;
  /** Makes a client whose session is not that of the application. */
  createTemporaryAuthClient(): SupabaseClient;
  now(): DeviceTime;
};

const CODE_HOLDS = 10 * 60_000;
/**
 * Milliseconds. The code that confirms a new address also signs the person in, by the same request. So when the user's
 * `email_confirmed_at` and `last_sign_in_at` differ by more than this, the address had been confirmed before.
 */
const ONE_REQUEST = 20_000;

/** Sets the password of an account for a person who has got the code that was mailed to its address. */
export function createPasswordByCode(services: PasswordByCodeServices): PasswordByCode {
  const { type, requireSignedOut, createTemporaryAuthClient, now } = services;
  /** Rises with every `clear`, so that a `set` that is still running fails. */
  let generation = 0;
  let kept: SupabaseClient | undefined;
  let verified: { email: string; code: string; at: DeviceTime; session: Session } | undefined;

  const clear = () => {
    generation += 1;
    kept = undefined;
    verified = undefined;
  };

  return {
    clear,

    async set(email, code, password, onlyFirst = false) {
      const since = generation;
      const unlessCleared = <Result>(work: Promise<Result>) =>
        work.finally(() => {
          if (generation !== since) throw new Error('AUTH_CANCELLED');
        });

      await unlessCleared(requireSignedOut());
      kept ??= createTemporaryAuthClient();
      const { auth } = kept;
      // A code works only once. When a password was refused, the session of its code is used for the next password.
      const holds =
        verified?.email === email && verified.code === code && timeSince(verified.at, now()) <= CODE_HOLDS;
      if (!holds) {
        const { data } = await unlessCleared(orThrow(auth.verifyOtp({ type, email, token: code })));
        const { session } = data;
        if (session?.user.email?.toLowerCase() !== email) throw new Error('AUTH_CALLBACK_FAILED');
        verified = { email, code, at: now(), session };
      }
      const session = verified?.session;
      await unlessCleared(requireSignedOut());
      if (onlyFirst && session && confirmedBefore(session)) {
        clear();
        return session;
      }
      await unlessCleared(orThrow(auth.updateUser({ password })));
      clear();
      return undefined;
    },
  };
}

/** Whether the address had been confirmed before, and not only by the code that began this session. */
function confirmedBefore({ user }: Session): boolean {
  const { email_confirmed_at: confirmed, last_sign_in_at: signedIn } = user;
  return (
    Boolean(confirmed && signedIn) && Date.parse(`${signedIn}`) - Date.parse(`${confirmed}`) > ONE_REQUEST
  );
}
