import type { RemoteStore } from '@/cloud/remote/remoteStore';

/** Tells whose draft a browser holds, since several people may use it. */
export function browserDraftOwner(remote: Pick<RemoteStore, 'userId' | 'pairId'> | null | undefined) {
  return remote ? `cloud:${remote.userId}:${remote.pairId}` : undefined;
}
