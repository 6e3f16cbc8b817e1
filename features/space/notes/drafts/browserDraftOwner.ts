import type { RemoteStore } from '@/cloud/remote/remoteStore';

/** Names whose draft it is: several people may use one browser. */
export function browserDraftOwner(remote: Pick<RemoteStore, 'userId' | 'pairId'> | null | undefined) {
  return remote ? `cloud:${remote.userId}:${remote.pairId}` : undefined;
}
