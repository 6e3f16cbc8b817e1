import type { SupabaseClient } from '@supabase/supabase-js';
import { orThrow } from './authResult';

export type PasswordByCode = {
  set(email: string, code: string, password: string): Promise<void>;
  /** Forgets everything, and ends what is still running. */
  clear(): void;
};

export type PasswordByCodeServices = {
  /** Which codes count: "email" takes those of every mail that leads in. */
  type: 'email' | 'recovery';
  requireSignedOut(): Promise<void>;
  /** What it does stays apart from the session of the application. */
  createTemporaryAuthClient(): SupabaseClient;
  now(): number;
};

const CODE_HOLDS = 10 * 60_000;

/** Gives a password to whoever shows by a mailed code that the address is theirs. It never signs them in. */
export function createPasswordByCode(services: PasswordByCodeServices): PasswordByCode {
  const { type, requireSignedOut, createTemporaryAuthClient, now } = services;
  /** Rises with every `clear`. */
  let generation = 0;
  let kept: SupabaseClient | undefined;
  let verified: { email: string; code: string; at: number } | undefined;

  const clear = () => {
    generation += 1;
    kept = undefined;
    verified = undefined;
  };

  return {
    clear,

    async set(email, code, password) {
      const since = generation;
      const unlessCleared = <Result>(work: Promise<Result>) =>
        work.finally(() => {
          if (generation !== since) throw new Error('AUTH_CANCELLED');
        });

      await unlessCleared(requireSignedOut());
      kept ??= createTemporaryAuthClient();
      const { auth } = kept;
      // A code works once. When the password was refused, the next one needs no new code.
      const holds = verified?.email === email && verified.code === code && now() - verified.at <= CODE_HOLDS;
      if (!holds) {
        const { data } = await unlessCleared(orThrow(auth.verifyOtp({ type, email, token: code })));
        if (data.user?.email?.toLowerCase() !== email) throw new Error('AUTH_CALLBACK_FAILED');
        verified = { email, code, at: now() };
      }
      await unlessCleared(requireSignedOut());
      await unlessCleared(orThrow(auth.updateUser({ password })));
      clear();
    },
  };
}
