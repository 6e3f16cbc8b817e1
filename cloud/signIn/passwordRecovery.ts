import { cleanEmail, isOnItsWay } from './authResult';
import { createPasswordByCode, type PasswordByCodeServices } from './passwordByCode';

/** One attempt of a person to get back into their account. It never signs them in. */
export type PasswordRecovery = {
  /** Mails a code. */
  request(email: string): Promise<void>;
  /** Sets the new password, if the code is right. */
  reset(email: string, code: string, password: string): Promise<void>;
  /** Forgets everything, and ends a reset that is still running. */
  clear(): void;
};

export type RecoveryServices = Omit<PasswordByCodeServices, 'type'> & { redirectTo: string };

export function createPasswordRecovery({ redirectTo, ...services }: RecoveryServices): PasswordRecovery {
  const { set, clear } = createPasswordByCode({ ...services, type: 'recovery' });
  return {
    clear,

    async request(email) {
      clear();
      await services.requireSignedOut();
      const { auth } = services.createTemporaryAuthClient();
      const { error } = await auth.resetPasswordForEmail(cleanEmail(email), { redirectTo });
      if (error && !isOnItsWay(error)) throw error;
    },

    reset: (email, code, password) => set(cleanEmail(email), code.trim(), password),
  };
}
