/*
 * Opens the pairing sheet over a small page, with an account made of local state in place of a
 * server. Inviting or accepting waits a moment and then changes the snapshot, which reaches the
 * sheet through the context and the line of text through known. The sheet stands beside the
 * showcase but inside the same context.
 */
import { useState } from 'react';
import { AccountContext, type AccountContextValue } from '@/cloud/account/useAccount';
import type { AccountSnapshot } from '@/domain/records/account';
import { Showcase } from '@/e2e/gallery/Showcase';
import { CloudPairSheet } from '@/features/onboarding/pairing/CloudPairSheet';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';

const pause = () => new Promise<void>((resolve) => setTimeout(resolve, 600));

const pair = { id: 'pair', role: 'me', connected: false } as const;
const invitation = { pair_id: 'pair', code: 'K7M2QX', expires_at: 'infinity' };

/**
 * The pairing screen as it opens from inside the application, after the onboarding. Any code that is typed here is
 * taken for an invitation from Гриша.
 */
export default function PairSheet() {
  const [visible, setVisible] = useState(false);
  // The part of the snapshot that changes. Each set replaces it whole, so accepting also drops an
  // invitation made before.
  const [known, setKnown] = useState<Partial<AccountSnapshot>>({ pair });
  // Rebuilt on each render so that it carries the current known. The cast is needed because only
  // some members of the context value are given.
  const account = {
    snapshot: { profile: { nickname: 'Соня' }, ...known },
    pendingCode: '',
    askNotifications() {},
    // The snapshot is updated before the promise resolves, with the same invitation that the
    // caller receives.
    async invite() {
      await pause();
      setKnown({ pair, invitation });
      return invitation;
    },
    previewInvite: async () => {
      await pause();
      return { nickname: 'Гриша' };
    },
    // The code is not looked at. Setting connected to true is what changes the text on the page to
    // 'Вас двое'.
    async acceptInvite() {
      await pause();
      setKnown({
        pair: { ...pair, connected: true, partner: { nickname: 'Гриша', gender: null, avatar: null } },
      });
    },
  } as unknown as AccountContextValue;
  return (
    <AccountContext value={account}>
      <Showcase>
        <Button title="Подключить партнёра" onPress={() => setVisible(true)} />
        <Txt>{known.pair?.connected ? 'Вас двое' : 'Пока без пары'}</Txt>
      </Showcase>
      <CloudPairSheet visible={visible} onClose={() => setVisible(false)} />
    </AccountContext>
  );
}
