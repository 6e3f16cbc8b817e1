import { useState } from 'react';
import { useAccount } from '@/cloud/account/useAccount';
import { CloudPairSheet } from './CloudPairSheet';

/** Somebody who has no partner yet follows an invitation: whatever they are doing, they see who it is from. */
export function FollowedInvitationSheet() {
  const { snapshot, pendingCode, setPendingCode } = useAccount();
  const [open, setOpen] = useState(false);
  // A refused code is gone at once, and the sheet stays to say so.
  if (pendingCode && !snapshot?.pair?.connected && !open) setOpen(true);

  function close() {
    setPendingCode('');
    setOpen(false);
  }
  return <CloudPairSheet visible={open} followed onClose={close} />;
}
