import type { PairStatus } from '@/cloud/client/invitations';
import type { Inviter } from '@/store/functionContract';

export type { PairStatus };

/** All that the pairing screen can ask for. The component that shows the screen provides these functions. */
export type PairTransport = {
  /** Nobody is signed in yet: the server can't be asked, and the invitation is made after the sign-up. */
  deferred?: boolean;
  /** Takes the code out of what somebody has typed or pasted, such as a whole link. */
  normalize(text: string): string;
  /** What the person reads about a failure. */
  error(failure: unknown): string;
  create(): Promise<PairStatus>;
  preview(code: string): Promise<Inviter>;
  accept(code: string): Promise<void>;
};
