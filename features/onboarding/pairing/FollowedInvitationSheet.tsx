import { useState } from 'react';
import { useAccount } from '@/cloud/account/useAccount';
import { CloudPairSheet } from './CloudPairSheet';

/** Somebody who has no partner yet follows an invitation: whatever they are doing, they see who it is from. */
export function FollowedInvitationSheet() {
  const { snapshot, pendingCode, timesFollowed } = useAccount();
  const [open, setOpen] = useState(false);
  const [closed, setClosed] = useState(0);
  // A refused code is gone at once, and the sheet stays to say so. One that got no answer waits for the next start.
  const waits = pendingCode && !snapshot?.pair?.connected && timesFollowed !== closed;
  if (waits && !open) setOpen(true);

  function close() {
    setClosed(timesFollowed);
    setOpen(false);
  }
  return <CloudPairSheet visible={open} followed onClose={close} />;
}
