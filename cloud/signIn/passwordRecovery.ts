import { askForMail, cleanEmail } from './authResult';
import { createPasswordByCode, type PasswordByCodeServices } from './passwordByCode';

/** One attempt of a person to get back into their account. It never signs them in. */
export type PasswordRecovery = {
  /** Mails a code. Answers false when no new one is sent, since the last one has only just been mailed. */
  request(email: string): Promise<boolean>;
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
      return askForMail(auth.resetPasswordForEmail(cleanEmail(email), { redirectTo }));
    },

    async reset(email, code, password) {
      await set(cleanEmail(email), code.trim(), password);
    },
  };
}
