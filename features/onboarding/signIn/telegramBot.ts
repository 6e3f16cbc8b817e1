import { type CloudProject, withoutSlash } from '@/cloud/client/cloudProject';
import { serverNow } from '@/domain/base/clocks';
import type { TelegramChallenge, TelegramFinish } from './telegramClient';

/** Set this to false for a build without a Telegram bot. It then offers Telegram nowhere. */
export const telegramEnabled: boolean = true;

/** Whether the link opens a Telegram bot to set up the pair's chat, and does nothing else. */
export const isSetupLink = (url: string): boolean => /^https:\/\/t\.me\/\w+\?start=setup$/.test(url);

/** Whether the link opens a Telegram bot with the code of a `TelegramChallenge`, and does nothing else. */
export function isBotLink(url: string): boolean {
  return /^https:\/\/t\.me\/\w+\?start=a_[\da-f]{32}$/.test(url);
}

/** The name of the bot in links of the local back end, which plays the bot itself. No real bot can have this name. */
const STAND_IN = '/_this_computer_';

/** The address to open for a link to the bot: with the local back end, it is a page of that back end. */
export function botAddress({ server }: Pick<CloudProject, 'server'>, link: string): string {
  const { pathname, search } = new URL(link);
  return pathname === STAND_IN ? `${withoutSlash(server)}/__brenta/telegram${search}` : link;
}

export async function tryOpenTelegram(
  url: string,
  open: (link: string) => Promise<unknown>,
): Promise<boolean> {
  if (!isBotLink(url)) return false;
  return open(url).then(
    () => true,
    () => false,
  );
}

/** Ends after `milliseconds`. If the signal is aborted earlier, the pause fails at once. */
export function telegramPause(milliseconds: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const end = () => {
      clearTimeout(timer);
      signal.removeEventListener('abort', end);
      if (signal.aborted) reject(new Error('TELEGRAM_CANCELLED'));
      else resolve();
    };
    const timer = setTimeout(end, milliseconds);
    if (signal.aborted) end();
    else signal.addEventListener('abort', end);
  });
}

const ASK_EVERY = 2000;

type Waiting = {
  challenge: Pick<TelegramChallenge, 'expiresAt'>;
  signal: AbortSignal;
  /** Asks the server once whether the person has answered the bot. */
  finish: () => Promise<TelegramFinish>;
  pause?: typeof telegramPause;
  now?: () => number;
};

export async function waitForTelegram(waiting: Waiting): Promise<TelegramFinish> {
  const { challenge, signal, finish, pause = telegramPause, now = serverNow } = waiting;
  while (!signal.aborted && now() < challenge.expiresAt) {
    await pause(ASK_EVERY, signal);
    const reply = await finish().catch((failure) => {
      // While the person is in Telegram, the application may lose its connection. Then it asks again later.
      if (signal.aborted || isUnanswered(failure)) return { pending: true };
      throw failure;
    });
    if (!signal.aborted && !reply.pending) return reply;
  }
  throw new Error(signal.aborted ? 'TELEGRAM_CANCELLED' : 'TELEGRAM_EXPIRED');
}

function isUnanswered({ name, message }: Error): boolean {
  return (
    name === 'AbortError' ||
    /^(load failed|failed to fetch|network request failed|fetch failed|telegram_unavailable|server_error)$/i.test(
      message,
    )
  );
}
