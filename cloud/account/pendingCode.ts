import { invitationCode, validInvitationCode } from '@/domain/pair/invitationCode';
import type { AccountPair } from '@/domain/records/account';
import { orNothing } from '@/platform/storage/storageTypes';
import { type AccountCore, connectedKey } from './accountCore';
import { accountError } from './accountErrors';
import type { AccountServices } from './accountServices';

export const PENDING_CODE_KEY = 'brenta-pending-invite';
const PREVIOUS_CODE_KEY = 'brenta-previous-invite';

/** The invitation that a person has followed: it waits until they are signed in and accept it. */
export function createPendingCode(
  { state, refresh, watchAnswers }: AccountCore,
  { storage, links, notices }: AccountServices,
) {
  let chosen = false;
  /** Whether a link was followed, and the server hasn't said since then whether the person has a partner. */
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
    // What the device knows may be out of date: the partner may have left while the application was out of sight.
    void refresh().catch(() => {});
  }

  /** Opening the link with this code again tells the person nothing. */
  function noteKnown(code: string): void {
    storage.setItem(PREVIOUS_CODE_KEY, code).catch(() => {});
  }

  /**
   * Forgets an invitation that has been accepted, or can't be.
   *
   * @param inVain the pair because of which it can't be, if the person has just followed the link and is to be told
   */
  async function settle(code: string, inVain?: AccountPair): Promise<void> {
    setPendingCode('');
    const previous = orNothing(await storage.getItem(PREVIOUS_CODE_KEY));
    // People open the same link once more, and so does Android when the application is reopened from the list of recent
    // ones. Then there is nothing to tell.
    if (code === previous) return;
    noteKnown(code);
    if (inVain)
      notices?.push(accountError(new Error('ALREADY_IN_PAIR')), {
        key: connectedKey(inVain.id),
        kind: 'error',
      });
  }

  /** To somebody who has a partner an invitation means nothing any more. */
  function hearAnswer(): void {
    const { pendingCode, snapshot } = state.get();
    const pair = snapshot?.pair;
    if (pendingCode && pair?.connected) void settle(pendingCode, fresh ? pair : undefined);
    fresh = false;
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
    noteKnown,
    settle,
    follow(): () => void {
      void restore();
      const stopWatchingLinks = links.watchLinks(examine);
      const stopWatchingAnswers = watchAnswers(hearAnswer);
      return () => {
        stopWatchingLinks();
        stopWatchingAnswers();
      };
    },
  };
}

/** The invitation code in a link. The link of a sign-in with Google has another kind of code. */
function invitationIn(link: string): string | undefined {
  const code = link.includes('://') ? invitationCode(link) : '';
  return validInvitationCode(code) ? code : undefined;
}
