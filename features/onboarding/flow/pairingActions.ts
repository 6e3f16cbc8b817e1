import { invitationPair } from '@/cloud/client/invitations';
import { hasUnsentChanges } from '@/cloud/outbox/outboxItems';
import { outboxKey } from '@/cloud/outbox/outboxKey';
import { outboxStorage } from '@/cloud/outbox/outboxStorage';
import { birthdayEvent } from '@/domain/calendar/birthdayEvent';
import { invitationCode } from '@/domain/pair/invitationCode';
import type { AccountSnapshot } from '@/domain/records/account';
import type { PairChoice, PairScene } from '@/features/onboarding/contract/pageProps';
import type { PairStatus, PairTransport } from '@/features/onboarding/contract/pairTransport';
import { type OnboardingCore, problemOf } from './onboardingCore';
import { onboardingOperationId } from './onboardingDraft';
import type { OnboardingServices } from './onboardingServices';

/** The actions of the pairing step: what the pairing screen asks for, and what is saved when the person goes on. */
export function createPairingActions(core: OnboardingCore, services: OnboardingServices) {
  const { state, currentOwner, requireOwner, run, saveProfile } = core;
  const { account, call, storage } = services;

  /** Before anything is done with an invitation, the server gets the person's name, since the partner is to see it. */
  async function preparePair(): Promise<string> {
    const owner = requireOwner(currentOwner());
    await saveProfile(owner, 'pair', 'pair');
    return requireOwner(owner);
  }

  /**
   * Somebody can't join another pair while changes for the present one wait in the outbox: nothing would ever send
   * them. They can go on to the main screen, which sends the changes, and join from there.
   */
  async function requireSent(): Promise<void> {
    const { session, snapshot } = account.state();
    if (!session || !snapshot?.pair) return;
    const outbox = outboxStorage(storage, outboxKey({ userId: session.user.id, pairId: snapshot.pair.id }));
    const { items, partial } = await outbox.read();
    if (partial || hasUnsentChanges(items)) throw new Error('PAIR_SYNC_PENDING');
  }

  const transport: PairTransport = {
    normalize: invitationCode,
    error: problemOf,

    async create() {
      const owner = await preparePair();
      const invitation = await account.invite();
      requireOwner(owner);
      state.change({ pairCode: invitation.code });
      return invitationPair(invitation);
    },

    async preview(code) {
      const owner = await preparePair();
      const inviter = await account.previewInvite(code);
      requireOwner(owner);
      // Kept in the draft: after a restart the page still says who has invited the person.
      state.change({ pair: { ...state.get().pair, partnerName: inviter.nickname ?? undefined } });
      return inviter;
    },

    async accept(code) {
      await requireSent();
      await preparePair();
      await account.acceptInvite(code);
    },
  };

  async function saveBirthday(owner: string, { pair, state: shared }: AccountSnapshot): Promise<void> {
    const { birthday, name } = state.get().answers;
    if (!birthday || !shared) return;
    const person = pair?.role === 'me' ? 'me' : 'partner';
    const event = birthdayEvent(shared.sharedEvents, person, name.trim(), birthday);
    const operationId = onboardingOperationId();
    await call('action', { operationId, action: { type: 'EVENT_SAVE', event } }, owner);
    requireOwner(owner);
  }

  return {
    transport,

    /**
     * Leaves the pairing step. The server gives everybody a pair when it gets the answers. Who has sent them to an earlier
     * version of it may have none, so `invite` makes one.
     */
    complete: () =>
      run(async (owner) => {
        let snapshot = await saveProfile(owner, 'pair', 'pair');
        if (!snapshot.pair) {
          await account.invite();
          requireOwner(owner);
          snapshot = await call('bootstrap', {}, owner);
          requireOwner(owner);
        }
        if (!snapshot.pair) throw new Error('ACCOUNT_CHANGED');
        await saveBirthday(owner, snapshot);
        await saveProfile(owner, 'notifications', 'done');
        state.change({ step: 'notifications' });
      }),

    /** At the end of the questions, leads somebody who already has an account on to the pairing step. */
    startPairing: () =>
      run(async () => {
        state.change({ signupReady: true, login: false });
        await preparePair();
        state.change({ pairPage: 'choose', step: 'pair' });
      }),

    pairChanged: (pair: PairStatus) => state.change({ pair }),
    dropInvitation: () => account.setPendingCode(''),

    pairProgress(pairPage: PairScene, pairChoice: PairChoice | undefined, code: string): void {
      if (state.get().step !== 'pair') return;
      state.change({ pairPage, pairChoice, ...(pairChoice === 'join' && { pairCode: code }) });
    },
  };
}
