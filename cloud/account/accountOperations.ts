import { currentInvitation } from '@/cloud/client/accountSnapshot';
import { InvitationRequests } from '@/cloud/client/invitations';
import { invitationCode } from '@/domain/pair/invitationCode';
import type { AccountSnapshot, Invitation } from '@/domain/records/account';
import type { AccountAction, AccountActionPlan, CloudOperations } from '@/store/functionContract';
import type { AccountCore } from './accountCore';
import type { AccountServices } from './accountServices';
import type { createAccountSession } from './accountSession';
import { forgetPair, forgetUser } from './forgetting';
import type { createPendingCode } from './pendingCode';

type SnapshotOperation = {
  [Name in keyof CloudOperations]: CloudOperations[Name]['reply'] extends AccountSnapshot ? Name : never;
}[keyof CloudOperations];

export function createAccountOperations(
  core: AccountCore,
  session: ReturnType<typeof createAccountSession>,
  { setPendingCode, noteKnown, settle }: ReturnType<typeof createPendingCode>,
  services: AccountServices,
) {
  const { state } = core;
  const { call, reportDiagnostic } = services;
  const invitations = new InvitationRequests();

  /** The id of the signed-in user. Fails while the loaded account is still that of another user. */
  function requireOwner(): string {
    const userId = state.get().session?.user.id;
    if (!userId || core.owner() !== userId) throw new Error('ACCOUNT_CHANGED');
    return userId;
  }

  async function apply<Name extends SnapshotOperation>(
    operation: Name,
    params: CloudOperations[Name]['sent'],
  ): Promise<void> {
    const userId = requireOwner();
    const snapshot = await call(operation, params, userId);
    if (core.owner() === userId) core.acceptSnapshot(snapshot);
  }

  const notForgotten = () => reportDiagnostic('cache_write_failed');

  return {
    /** @param photo left out when it stays; null for none */
    async saveProfile(nickname: string, photo?: string | null): Promise<void> {
      const userId = requireOwner();
      const avatar = photo ? await services.uploadProfilePhoto(photo, userId) : photo;
      if (core.owner() !== userId) return;
      await apply('profile', { nickname, avatar, timezone: services.timeZone() });
    },

    // Inviting a partner, and accepting an invitation

    async invite(): Promise<Invitation> {
      const userId = requireOwner();
      const { invitation, pair } = state.get().snapshot ?? {};
      const open = currentInvitation(invitation, pair);
      if (open) return open;
      if (pair?.connected) throw new Error('PAIR_ALREADY_CONNECTED');
      return invitations.get(userId, undefined, core.owner, async () => {
        const { snapshot, ...made } = await call('invite_create', {}, userId);
        if (core.owner() !== userId) throw new Error('ACCOUNT_CHANGED');
        noteKnown(made.code);
        if (snapshot) core.acceptSnapshot(snapshot);
        else void core.refresh().catch(() => {});
        return made;
      });
    },

    async previewInvite(input: string) {
      const code = invitationCode(input);
      const { session, snapshot } = state.get();
      const own = currentInvitation(snapshot?.invitation, snapshot?.pair);
      if (own?.code === code) throw new Error('INVITATION_OWN');
      return call('invite_preview', { code }, session?.user.id);
    },

    async acceptInvite(input: string): Promise<void> {
      const userId = requireOwner();
      const code = invitationCode(input);
      const snapshot = await call('invite_accept', { code }, userId);
      // Before the account has the partner: an invitation that is still open then counts as followed in vain.
      void settle(code);
      if (core.owner() === userId) core.acceptSnapshot(snapshot);
    },

    // Leaving the pair, or deleting the account

    previewAccountAction: () => call('account_action_preview', {}, state.get().session?.user.id),

    /** @param requestId an idempotency key: with the same one, the action is carried out once */
    async executeAccountAction(
      action: AccountAction,
      word: string,
      { pairId, revision, staysHere }: Pick<AccountActionPlan, 'pairId' | 'revision' | 'staysHere'>,
      requestId: string,
    ): Promise<void> {
      const userId = requireOwner();
      await call('account_action', { action, word, pairId, revision, requestId }, userId);
      if (core.owner() !== userId) return;
      setPendingCode('');
      if (action === 'delete') {
        // The session ends first. Otherwise a restart in the middle of `forgetUser` would sign the person in again.
        await session.end({ deleted: true });
        return forgetUser(userId, core, services);
      }
      core.drop();
      core.forgetPartner();
      state.change({ promptAsked: false, loading: true });
      // The media copies are removed before `reload` brings the next pair, whose copies lie in the same folder.
      const copiesGone = services.clearOfflineAccountMedia(userId).catch(notForgotten);
      await services.clearAccountNotifications().catch(() => {});
      await core.writeCache();
      if (pairId && !staysHere) await forgetPair(userId, pairId, core, services);
      await copiesGone;
      if (core.owner() === userId) await core.reload();
    },

    /** Ends the session on this device. The server hears of it if it can be reached. */
    async signOut(): Promise<void> {
      const left = state.get().session;
      if (!left) return;
      await session.end();
      const client = services.getCloudClient();
      void client?.auth.admin.signOut(left.access_token, 'local').catch(() => {});
    },

    // Asking the person to allow notifications

    /** Makes the screens ask the person about notifications. Once they have answered, only `force` does that. */
    askNotifications(force = false): void {
      if (force || !state.get().snapshot?.profile.notification_prompted) state.change({ promptAsked: true });
    },

    async finishNotifications(): Promise<void> {
      state.change({ promptAsked: false });
      await apply('profile', { notification_prompted: true });
    },
  };
}
