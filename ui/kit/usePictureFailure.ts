import { useEffect, useState } from 'react';
import { Image } from 'react-native';
import { retryDelay } from '@/cloud/client/retryDelay';
import { useSync } from '@/ui/sync/syncContext';

/**
 * How often a failed picture is tried again. All the attempts together take some minutes. Whenever a lost connection
 * returns, they begin anew.
 */
const ATTEMPTS = 10;

/**
 * Whether a picture can't be shown, and what to call when it fails. Mostly only the connection was missing, so it is
 * tried again with a growing delay (backoff).
 */
export function usePictureFailure(
  address: string | null | undefined,
): [failed: boolean, onError: () => void] {
  const offline = useSync(({ status }) => status.phase === 'offline');
  const [broken, setBroken] = useState<string>();
  const failed = Boolean(address) && address === broken;
  useEffect(() => {
    if (!failed || !address || offline) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let attempt = 0;
    const tryLater = () => {
      if (attempt < ATTEMPTS) timer = setTimeout(ask, retryDelay(attempt));
      attempt += 1;
    };
    const ask = () => {
      const wanted = timer;
      const isWanted = () => wanted === timer;
      Image.getSize(
        address,
        () => isWanted() && setBroken(undefined),
        () => isWanted() && tryLater(),
      );
    };
    tryLater();
    return () => {
      clearTimeout(timer);
      timer = undefined;
    };
  }, [address, failed, offline]);
  return [failed, () => setBroken(address ?? undefined)];
}
