import { useState } from 'react';
import { useAccount } from '@/cloud/account/useAccount';
import { CloudPairSheet } from './CloudPairSheet';

/** Opens by itself when somebody without a partner opens the link of an invitation, and shows who has sent it. */
export function FollowedInvitationSheet() {
  const { snapshot, pendingCode, timesFollowed } = useAccount();
  const [open, setOpen] = useState(false);
  const [closed, setClosed] = useState(0);
  // When the server refuses the code, `pendingCode` is cleared, but the sheet stays open to say so.
  const waits = pendingCode && !snapshot?.pair?.connected && timesFollowed !== closed;
  if (waits && !open) setOpen(true);

  function close() {
    setClosed(timesFollowed);
    setOpen(false);
  }
  return <CloudPairSheet visible={open} followed onClose={close} />;
}
