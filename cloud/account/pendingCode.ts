import { invitationCode, validInvitationCode } from '@/domain/pair/invitationCode';
import { orNothing } from '@/platform/storage/storageTypes';
import type { AccountCore } from './accountCore';
import { accountError } from './accountErrors';
import type { AccountServices } from './accountServices';

export const PENDING_CODE_KEY = 'brenta-pending-invite';
const PREVIOUS_CODE_KEY = 'brenta-previous-invite';

/** The invitation that a person has followed: it waits until they are signed in and accept it. */
export function createPendingCode(
  { state, base }: AccountCore,
  { storage, links, notices }: AccountServices,
) {
  let chosen = false;
  /** Whether a link was followed just now, and the server hasn't said yet whether the person has a partner. */
  let fresh = false;

  function keep(code: string): void {
    chosen = true;
    storage.setItem(PENDING_CODE_KEY, code).catch(() => {});
  }

  function setPendingCode(code: string): void {
    keep(code);
    state.change({ pendingCode: code });
  }

  const follow = (pendingCode: string) =>
    state.change({ pendingCode, timesFollowed: state.get().timesFollowed + 1 });

  function examine(link: string): void {
    const code = invitationIn(link);
    if (!code) return;
    keep(code);
    fresh = true;
    follow(code);
  }

  /**
   * Forgets the invitation of a person who already has a partner. If they have just followed its link, a notice tells
   * them why it isn't accepted.
   */
  async function drop(code: string, followedInVain: boolean): Promise<void> {
    setPendingCode('');
    const previous = orNothing(await storage.getItem(PREVIOUS_CODE_KEY));
    // Android hands over the same link again when the application is reopened from the list of recent ones. The person
    // isn't told a second time.
    if (code === previous) return;
    storage.setItem(PREVIOUS_CODE_KEY, code).catch(() => {});
    if (followedInVain)
      notices?.push(accountError(new Error('ALREADY_IN_PAIR')), { key: 'followed-in-vain', kind: 'error' });
  }

  async function restore(): Promise<void> {
    const [link, stored] = await Promise.all([
      links.launchLink().catch(() => null),
      storage.getItem(PENDING_CODE_KEY).then(orNothing),
    ]);
    if (link) examine(link);
    // The link may be the one by which a sign-in with Google returns. It has no invitation, so the stored one counts.
    if (stored && !chosen) follow(stored);
  }

  return {
    setPendingCode,
    follow(): () => void {
      void restore();
      const stopWatchingLinks = links.watchLinks(examine);
      // To somebody who has a partner an invitation means nothing any more.
      const stopWatchingState = state.subscribe(() => {
        const { pendingCode } = state.get();
        const known = base();
        if (!pendingCode || !known) return;
        const followedInVain = fresh;
        fresh = false;
        if (known.pair?.connected) void drop(pendingCode, followedInVain);
      });
      return () => {
        stopWatchingLinks();
        stopWatchingState();
      };
    },
  };
}

/** The invitation code in a link. The link of a sign-in with Google has another kind of code. */
function invitationIn(link: string): string | undefined {
  const code = link.includes('://') ? invitationCode(link) : '';
  return validInvitationCode(code) ? code : undefined;
}
