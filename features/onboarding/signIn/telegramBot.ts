import { type CloudProject, withoutSlash } from '@/cloud/client/cloudProject';
import { serverNow } from '@/domain/base/clocks';
import type { TelegramChallenge, TelegramFinish } from './telegramClient';

/** A build without a bot turns this off, and offers Telegram nowhere. */
export const telegramEnabled: boolean = true;

/** Whether it opens a bot to set up the pair's chat, and nothing else. */
export const isSetupLink = (url: string): boolean => /^https:\/\/t\.me\/\w+\?start=setup$/.test(url);

/** Whether it opens a bot with the code of a challenge, and nothing else. */
export function isBotLink(url: string): boolean {
  return /^https:\/\/t\.me\/\w+\?start=a_[\da-f]{32}$/.test(url);
}

/** No real bot can have this name: the local back end plays it itself. */
const STAND_IN = '/_this_computer_';

/** Where a link to the bot really leads. */
export function botAddress({ server }: Pick<CloudProject, 'server'>, link: string): string {
  const { pathname, search } = new URL(link);
  return pathname === STAND_IN ? `${withoutSlash(server)}/__brenta/telegram${search}` : link;
}

/** Answers whether the bot has been opened. */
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

/** Ends early, with a failure, when the signal fires. */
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
  /** Asks once. */
  finish: () => Promise<TelegramFinish>;
  pause?: typeof telegramPause;
  now?: () => number;
};

/** Asks until the person has answered the bot. */
export async function waitForTelegram(waiting: Waiting): Promise<TelegramFinish> {
  const { challenge, signal, finish, pause = telegramPause, now = serverNow } = waiting;
  while (!signal.aborted && now() < challenge.expiresAt) {
    await pause(ASK_EVERY, signal);
    const reply = await finish().catch((failure) => {
      // Whoever answers the bot has left the application, and may have lost the connection meanwhile.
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
