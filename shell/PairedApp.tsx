import { useEffect } from 'react';
import type { RemoteStore } from '@/cloud/remote/remoteStore';
import type { PairState } from '@/domain/records/pairState';
import { FollowedInvitationSheet } from '@/features/onboarding/pairing/FollowedInvitationSheet';
import { TelegramConnectionPrompt } from '@/features/onboarding/profile/TelegramConnectionPrompt';
import { leavePairMark } from '@/platform/storage/pairMark';
import { Experience } from './experience/Experience';
import { RemoteAppProvider } from './RemoteAppProvider';

// The account needs these two with a pair only, so they are loaded with this part (`loadPairedCloud`).
export { recentDialogueMedia } from '@/cloud/media/recentDialogueMedia';
export { makeRemoteStore } from '@/cloud/remote/deviceRemoteStore';

/** All that needs a pair. */
export function PairedApp({ remote, seed }: { remote: RemoteStore; seed: PairState }) {
  useEffect(leavePairMark, []);
  return (
    <RemoteAppProvider remote={remote} seed={seed}>
      <Experience />
      <TelegramConnectionPrompt />
      <FollowedInvitationSheet />
    </RemoteAppProvider>
  );
}
