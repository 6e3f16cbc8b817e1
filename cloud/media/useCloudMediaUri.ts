import { useEffect, useSyncExternalStore } from 'react';
import { isRemoteMedia } from '@/domain/base/remoteMedia';
import { cloudMediaUri, watchCloudMedia, watchCloudMediaUris } from './deviceMedia';

/**
 * The address at which a picture can be shown now. The component is drawn again when that changes. As long as the
 * component is mounted, the device downloads this picture before others.
 */
export function useCloudMediaUri(address: string): string;
export function useCloudMediaUri(address: string | null | undefined): string | null | undefined;
export function useCloudMediaUri(address: string | null | undefined) {
  useEffect(() => (isRemoteMedia(address) ? watchCloudMedia(address) : undefined), [address]);
  const get = () => cloudMediaUri(address);
  return useSyncExternalStore(watchCloudMediaUris, get, get);
}
