import type { Session } from '@supabase/supabase-js';
import { pause, retryDelay } from '@/cloud/client/retryDelay';
import { timeLimit } from '@/cloud/client/timeLimit';
import { outboxKey } from '@/cloud/outbox/outboxKey';
import { readable } from '@/platform/storage/storageTypes';
import type { AccountCore } from './accountCore';
import type { AccountServices } from './accountServices';

type Parts = [core: AccountCore, services: AccountServices];

/** Removes what the device keeps of a pair that the user has left. */
export async function forgetPair(userId: string, pairId: string, ...[core, services]: Parts): Promise<void> {
  const pair = `${userId}:${pairId}`;
  const outbox = outboxKey({ userId, pairId });
  const ofPair = [`brenta-device:${pair}:`, `kernomo-chat-history-v1:${pair}:`, `${outbox}:`];
  await removeStored(services, (key) => key === outbox || ofPair.some((prefix) => key.startsWith(prefix)));
  // When the server has already sent the user's account anew, the stored copy may be that of the next pair, and stays.
  if (core.state.get().snapshot?.profile.id !== userId) await core.removeCache(userId);
}

/** Removes all that the device keeps of a user whose account is gone. Their id stands in every key. */
export async function forgetUser(userId: string, ...[core, services]: Parts): Promise<void> {
  services.forgetAnalytics();
  const copiesGone = services.clearOfflineAccountMedia(userId).catch(() => {});
  await core.writeCache();
  await core.removeCache(userId);
  await removeStored(services, (key) => key.includes(userId));
  await copiesGone;
  // Last of all: files are kept for as long as anything stored still names them.
  await services.clearKeptFiles().catch(() => {});
}

async function removeStored(
  { storage, reportDiagnostic }: AccountServices,
  isMeant: (key: string) => boolean,
) {
  try {
    await storage.removeItems(readable(await storage.keys()).filter(isMeant));
  } catch {
    reportDiagnostic('cache_write_failed');
  }
}

const ANSWER_LIMIT = 10_000;

/**
 * Whether a session has ended because its account was deleted. Asks the server again and again until it either accepts
 * or refuses the session.
 */
export async function isAccountGone(session: Session, services: AccountServices): Promise<boolean> {
  for (let attempt = 0; ; attempt += 1) {
    const limit = timeLimit(ANSWER_LIMIT);
    // `services.call` can't be used, since it needs a session that is still good.
    const reply = await services.getCloudClient()?.functions.invoke('brenta', {
      body: { operation: 'bootstrap' },
      headers: { Authorization: `Bearer ${session.access_token}` },
      signal: limit.signal,
    });
    limit.clear();
    const refusal = reply?.error?.context;
    if (!reply?.error || refusal?.status === 401) {
      const said = await refusal?.json().catch(() => undefined);
      return said?.code === 'ACCOUNT_GONE';
    }
    await pause(retryDelay(attempt));
  }
}
