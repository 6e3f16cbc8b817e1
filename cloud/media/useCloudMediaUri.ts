import { useEffect, useSyncExternalStore } from 'react';
import { isRemoteMedia } from '@/domain/base/remoteMedia';
import { cloudMediaUri, watchCloudMedia, watchCloudMediaUris } from './deviceMedia';

/** What a picture is shown by, kept current. As long as a view shows it, its copy is fetched before others. */
export function useCloudMediaUri(address: string): string;
export function useCloudMediaUri(address: string | null | undefined): string | null | undefined;
export function useCloudMediaUri(address: string | null | undefined) {
  useEffect(() => (isRemoteMedia(address) ? watchCloudMedia(address) : undefined), [address]);
  const get = () => cloudMediaUri(address);
  return useSyncExternalStore(watchCloudMediaUris, get, get);
}
