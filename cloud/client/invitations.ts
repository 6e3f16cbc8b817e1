import { invitationLifetime, invitationNeverExpires } from '@/domain/pair/invitationCode';
import type { Invitation } from '@/domain/records/account';
import { settings } from '@/platform/build/settings';
import { withoutSlash } from './cloudProject';

/** Where somebody stands on the way to a partner, as the pairing screens show it. */
export type PairStatus = {
  status: 'solo' | 'waiting' | 'connected';
  partnerName?: string;
  /** The code of the invitation that nobody has accepted yet. */
  code?: string;
  /** When the invitation was made. Absent when it never ends. */
  createdAt?: number;
  /**
   * What a new partner won't see. With "history" it is everything that the person has shared with an earlier partner,
   * and with "talk" only what they wrote while they were alone.
   */
  staysBehind?: 'talk' | 'history';
  /** Whether the earlier partner still has an account. If they accept the invitation, both get their history back. */
  mayReturn?: boolean;
};

export function invitationPair(invitation: Invitation): PairStatus {
  const { code, expires_at: end, stays_behind: staysBehind, may_return: mayReturn } = invitation;
  const history = staysBehind && { staysBehind, ...(mayReturn && { mayReturn }) };
  const waiting = { status: 'waiting', code, ...history } as const;
  if (end === invitationNeverExpires) return waiting;
  return { ...waiting, createdAt: Date.parse(end) - invitationLifetime };
}

export function invitationLink(code: string): string {
  return `${withoutSlash(settings.webAddress)}/?code=${encodeURIComponent(code)}`;
}

/** Asks the server for invitations. Calls for one user during a request that is still under way share that request. */
export class InvitationRequests<Made = Invitation> {
  private readonly pending = new Map<string, Promise<Made>>();

  get(
    owner: string,
    known: Made | null | undefined,
    currentOwner: () => string | null | undefined,
    create: () => Promise<Made>,
  ): Promise<Made> {
    if (currentOwner() !== owner) return Promise.reject(new Error('ACCOUNT_CHANGED'));
    if (known) return Promise.resolve(known);
    const running = this.pending.get(owner);
    if (running) return running;

    const check = () => {
      if (currentOwner() !== owner) throw new Error('ACCOUNT_CHANGED');
    };
    const request = Promise.resolve()
      .then(check)
      .then(create)
      .then((made) => {
        check();
        return made;
      })
      .finally(() => this.pending.delete(owner));
    this.pending.set(owner, request);
    return request;
  }
}
