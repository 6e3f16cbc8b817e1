import type { SupabaseClient } from '@supabase/supabase-js';
import { orThrow } from '@/cloud/signIn/authResult';
import { serverNow } from '@/domain/base/clocks';
import type { KeyValueStore } from '@/platform/storage/storageTypes';
import { isBotLink, tryOpenTelegram, waitForTelegram } from './telegramBot';
import type { TelegramChallenge, TelegramFinish, TelegramRequest } from './telegramClient';

export type TelegramServices = {
  telegramRequest: TelegramRequest;
  getCloudClient(): SupabaseClient | undefined;
  openLink(link: string): Promise<unknown>;
  /** For the secret of a sign-in that is under way. */
  storage: KeyValueStore;
};

const LOGIN_KEY = 'kerno-telegram-login';

/** The sign-in that was under way when the phone ended the application, unless it has expired. */
export async function begunLogin({ storage }: TelegramServices): Promise<TelegramChallenge | undefined> {
  const begun: TelegramChallenge | null = JSON.parse((await storage.getItem(LOGIN_KEY)) || 'null');
  return begun && begun.expiresAt > serverNow() ? begun : undefined;
}

type Attempt = {
  /** The id of the user to whose account Telegram is linked. Null: the person signs in with Telegram. */
  owner: string | null;
  signal: AbortSignal;
  /** Called with the link to the bot, so that the person can open the bot once more. */
  onLink(url: string): void;
  /** The person is signed in only after this has ended. `created` tells whether their account is new. */
  onBeforeSession?(email: string, created: boolean): Promise<void> | void;
};

/**
 * Signs somebody in with Telegram, or links it to their account. Ends when that is done.
 *
 * @param begun a sign-in from before a restart, to go on with: the bot has been opened for it already
 */
export async function connectTelegram(
  attempt: Attempt,
  services: TelegramServices,
  begun?: TelegramChallenge,
): Promise<void> {
  const { owner, signal, onLink } = attempt;
  const { telegramRequest, openLink, storage } = services;
  const purpose = owner ? 'link' : 'login';
  const challenge = begun ?? (await telegramRequest('begin', { purpose }, owner, signal));
  const key = { id: challenge.id, secret: challenge.secret };
  try {
    if (!isBotLink(challenge.url)) throw new Error('TELEGRAM_INVALID');
    if (!owner) await storage.setItem(LOGIN_KEY, JSON.stringify(challenge)).catch(() => {});
    onLink(challenge.url);
    if (!begun) void tryOpenTelegram(challenge.url, openLink);
    const finish = () => telegramRequest('finish', key, owner, signal);
    const reply = await waitForTelegram({ challenge, signal, finish });
    if (!owner) await beginSession(reply, attempt, services);
  } catch (failure) {
    // Sent without the signal: the server has to hear of it although the person has cancelled.
    telegramRequest('cancel', key, owner).catch(() => {});
    throw failure;
  } finally {
    if (!owner) await storage.removeItem(LOGIN_KEY).catch(() => {});
  }
}

async function beginSession(
  { tokenHash, email, created }: TelegramFinish,
  { signal, onBeforeSession }: Attempt,
  { getCloudClient }: TelegramServices,
): Promise<void> {
  const stopIfLeft = () => {
    if (signal.aborted) throw new Error('TELEGRAM_CANCELLED');
  };
  if (!tokenHash || !email) throw new Error('TELEGRAM_INVALID');
  const auth = getCloudClient()?.auth;
  if (!auth) throw new Error('CLOUD_NOT_CONFIGURED');
  const { session } = (await orThrow(auth.getSession())).data;
  if (session) throw new Error('ACCOUNT_CHANGED');
  stopIfLeft();
  await onBeforeSession?.(email, created === true);
  stopIfLeft();
  await orThrow(auth.verifyOtp({ type: 'magiclink', token_hash: tokenHash }));
}
