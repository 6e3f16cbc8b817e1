import type { PairStatus } from '@/cloud/client/invitations';
import type { Inviter } from '@/store/functionContract';

export type { PairStatus };

/** All that the pairing screen can ask for. Whoever shows it says how that is done. */
export type PairTransport = {
  /** Nobody is signed in yet: nothing can be asked, and the invitation is made later. */
  deferred?: boolean;
  /** The code in what was typed, or in the link that was pasted. */
  normalize(text: string): string;
  /** What the person reads about a failure. */
  error(failure: unknown): string;
  create(): Promise<PairStatus>;
  /** Who invites. */
  preview(code: string): Promise<Inviter>;
  accept(code: string): Promise<void>;
};
