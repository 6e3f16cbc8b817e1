import { ONBOARDING_DRAFT_KEY } from '@/features/onboarding/flow/draftWriter';
import { type DeviceStorage, orNothing } from '@/platform/storage/storageTypes';

const archived = new Set([
  'brenta-local-v1',
  'brenta-demo-access-v1',
  'brenta-demo-profiles-v1',
  ONBOARDING_DRAFT_KEY,
]);

const archivedDrafts = ['brenta-web-draft:local:', 'brenta-web-note-draft:local:'];

/** Removes what early versions of the application, which worked without an account, have stored on the device. */
export async function removeLocalArchive(
  storage: Pick<DeviceStorage, 'keys' | 'removeItems'>,
): Promise<void> {
  const left = (orNothing(await storage.keys()) ?? []).filter(
    (key) => archived.has(key) || archivedDrafts.some((prefix) => key.startsWith(prefix)),
  );
  if (left.length) await storage.removeItems(left);
}
