import { useEffect } from 'react';
import type { RemoteStore } from '@/cloud/remote/remoteStore';
import type { PairState } from '@/domain/records/pairState';
import { FollowedInvitationSheet } from '@/features/onboarding/pairing/FollowedInvitationSheet';
import { TelegramConnectionPrompt } from '@/features/onboarding/profile/TelegramConnectionPrompt';
import { leavePairMark } from '@/platform/storage/pairMark';
import { Experience } from './experience/Experience';
import { RemoteAppProvider } from './RemoteAppProvider';

// The account needs these two only when the user has a pair. It gets them by `loadPairedCloud`, which loads this file.
export { recentDialogueMedia } from '@/cloud/media/recentDialogueMedia';
export { makeRemoteStore } from '@/cloud/remote/deviceRemoteStore';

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
