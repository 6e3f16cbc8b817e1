import type { SupabaseClient } from '@supabase/supabase-js';
import { cleanEmail, isOnItsWay, orThrow } from './authResult';

/** One attempt of a person to get back into their account. It never signs them in. */
export type PasswordRecovery = {
  /** Mails a code. */
  request(email: string): Promise<void>;
  /** Sets the new password, if the code is right. */
  reset(email: string, code: string, password: string): Promise<void>;
  /** Forgets everything, and ends a reset that is still running. */
  clear(): void;
};

export type RecoveryServices = {
  requireSignedOut(): Promise<void>;
  /** What it does stays apart from the session of the application. */
  createTemporaryAuthClient(): SupabaseClient;
  redirectTo: string;
  now(): number;
};

const CODE_HOLDS = 10 * 60_000;

export function createPasswordRecovery(services: RecoveryServices): PasswordRecovery {
  const { requireSignedOut, createTemporaryAuthClient, redirectTo, now } = services;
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

    async request(email) {
      clear();
      await requireSignedOut();
      const { auth } = createTemporaryAuthClient();
      const { error } = await auth.resetPasswordForEmail(cleanEmail(email), { redirectTo });
      if (error && !isOnItsWay(error)) throw error;
    },

    async reset(typedEmail, typedCode, password) {
      const email = cleanEmail(typedEmail);
      const code = typedCode.trim();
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
        const { data } = await unlessCleared(
          orThrow(auth.verifyOtp({ type: 'recovery', email, token: code })),
        );
        if (data.user?.email?.toLowerCase() !== email) throw new Error('AUTH_CALLBACK_FAILED');
        verified = { email, code, at: now() };
      }
      await unlessCleared(requireSignedOut());
      await unlessCleared(orThrow(auth.updateUser({ password })));
      clear();
    },
  };
}
