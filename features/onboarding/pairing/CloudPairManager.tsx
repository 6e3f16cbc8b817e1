import { useEffect, useMemo, useState } from 'react';
import { accountError } from '@/cloud/account/accountErrors';
import { useAccount } from '@/cloud/account/useAccount';
import { currentInvitation } from '@/cloud/client/accountSnapshot';
import { invitationPair } from '@/cloud/client/invitations';
import { hasUnsentChanges } from '@/cloud/outbox/outboxItems';
import { invitationCode } from '@/domain/pair/invitationCode';
import type { PairStatus, PairTransport } from '@/features/onboarding/contract/pairTransport';
import { useSync } from '@/ui/sync/syncContext';
import { PairConnection } from './PairConnection';

type Props = {
  onContinue: () => void;
  onClose?: () => void;
  closeOnInviteBack?: boolean;
  /** The screen was opened because the person has opened the link of an invitation. */
  followed?: boolean;
};

/** The pairing screen for somebody who is in the application already. */
export function CloudPairManager({ onContinue, onClose = onContinue, closeOnInviteBack, followed }: Props) {
  const account = useAccount();
  const { items, retry } = useSync();
  const { profile, pair: current, invitation } = account.snapshot ?? {};
  const partnerName = current?.partner?.nickname ?? undefined;
  const open = currentInvitation(invitation, current);
  const known = useMemo<PairStatus | undefined>(() => {
    if (current?.connected) return { status: 'connected', partnerName };
    return open && invitationPair(open);
  }, [current?.connected, partnerName, open]);
  const [pair, setPair] = useState<PairStatus>(known ?? { status: 'solo' });
  // An invitation that has run out stays on the screen, which then offers another one.
  useEffect(() => {
    if (known) setPair(known);
  }, [known]);

  const transport: PairTransport = {
    normalize: invitationCode,
    error: accountError,
    async create() {
      const invitation = await account.invite();
      if (profile?.setup_step === 'done') account.askNotifications();
      return invitationPair(invitation);
    },
    preview: account.previewInvite,
    async accept(code) {
      // The outbox belongs to the present pair. After joining another one, nothing would send what still waits in it.
      if (hasUnsentChanges(items)) {
        void retry();
        throw new Error('PAIR_SYNC_PENDING');
      }
      await account.acceptInvite(code);
    },
  };

  return (
    <PairConnection
      name={profile?.nickname ?? ''}
      partnerName={partnerName ?? 'Партнёр'}
      pair={pair}
      onChange={setPair}
      onContinue={onContinue}
      onClose={onClose}
      initialCode={followed ? account.pendingCode : undefined}
      followed={
        followed
          ? {
              code: account.pendingCode,
              times: account.timesFollowed,
              drop: () => account.setPendingCode(''),
            }
          : undefined
      }
      transport={transport}
      closeOnInviteBack={closeOnInviteBack}
    />
  );
}
