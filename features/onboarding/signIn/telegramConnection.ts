import type { SupabaseClient } from '@supabase/supabase-js';
import { orThrow } from '@/cloud/signIn/authResult';
import { isBotLink, tryOpenTelegram, waitForTelegram } from './telegramBot';
import type { TelegramFinish, TelegramRequest } from './telegramClient';

export type TelegramServices = {
  telegramRequest: TelegramRequest;
  getCloudClient(): SupabaseClient | undefined;
  openLink(link: string): Promise<unknown>;
};

type Attempt = {
  /** Whose account it is linked to. Nobody's: the person signs in with it. */
  owner: string | null;
  signal: AbortSignal;
  /** The link to the bot, which has been opened once. */
  onLink(url: string): void;
  /** Just before the session begins. */
  onBeforeSession?(email: string, created: boolean): Promise<void> | void;
};

/** Signs somebody in with Telegram, or links it to their account. Ends when that is done. */
export async function connectTelegram(attempt: Attempt, services: TelegramServices): Promise<void> {
  const { owner, signal, onLink } = attempt;
  const { telegramRequest, openLink } = services;
  const purpose = owner ? 'link' : 'login';
  const challenge = await telegramRequest('begin', { purpose }, owner, signal);
  const key = { id: challenge.id, secret: challenge.secret };
  try {
    if (!isBotLink(challenge.url)) throw new Error('TELEGRAM_INVALID');
    onLink(challenge.url);
    void tryOpenTelegram(challenge.url, openLink);
    const finish = () => telegramRequest('finish', key, owner, signal);
    const reply = await waitForTelegram({ challenge, signal, finish });
    if (!owner) await beginSession(reply, attempt, services);
  } catch (failure) {
    // Without the signal: it must get there although the person has left.
    telegramRequest('cancel', key, owner).catch(() => {});
    throw failure;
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
