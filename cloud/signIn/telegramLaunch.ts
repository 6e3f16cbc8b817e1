import type { Session, SupabaseClient } from '@supabase/supabase-js';
import { timeLimit } from '@/cloud/client/timeLimit';
import type { PageAddress } from '@/platform/outside/pageAddress';
import { orThrow } from './authResult';

/**
 * The fields in a link from the Telegram bot, which opens the web application and signs the person in. `hash` is
 * Telegram's signature of the other fields, and the server checks it.
 */
const loginFields = ['id', 'first_name', 'last_name', 'username', 'photo_url', 'auth_date', 'hash'] as const;

export type TelegramFields = Partial<Record<(typeof loginFields)[number], string>>;

export type TelegramLaunchReply = {
  /** The link from Telegram is for the account that is already signed in here. */
  sameAccount?: boolean;
  userId?: string;
  tokenHash?: string;
};

type Exchange = (fields: TelegramFields, session: Session | null) => Promise<TelegramLaunchReply>;

const LAUNCH_LIMIT = 20_000;

/** Takes the sign-in data out of the page's address, so that they don't stay visible there and in the history. */
export function captureTelegramLaunch(page?: PageAddress): TelegramFields | undefined {
  if (!page?.address) return undefined;
  const url = new URL(page.address);
  const query = url.searchParams;
  if (query.get('telegram_login') !== '1') return undefined;

  const taken = loginFields.map((name) => [name, query.getAll(name)] as const);
  for (const name of ['telegram_login', ...loginFields]) query.delete(name);
  page.replace((url.pathname === '/telegram-login.html' ? '/' : url.pathname) + url.search + url.hash);
  // When a field comes twice, nobody can say which value Telegram has signed. So the link signs nobody in.
  if (taken.some(([, values]) => values.length > 1)) return {};
  return Object.fromEntries(taken.flatMap(([name, [value]]) => (value === undefined ? [] : [[name, value]])));
}

export async function resolveTelegramLaunch(
  fields: TelegramFields | undefined,
  { auth }: SupabaseClient,
  exchange: Exchange,
  ask: PageAddress['ask'] = () => true,
): Promise<void> {
  if (!fields || !Object.keys(fields).length) return;
  const before = (await orThrow(auth.getSession())).data.session;
  const { sameAccount, userId, tokenHash } = await exchange(fields, before);
  const after = (await orThrow(auth.getSession())).data.session;
  if (after?.user.id !== before?.user.id) throw new Error('ACCOUNT_CHANGED');
  if (sameAccount) {
    if (!userId || userId !== before?.user.id) throw new Error('ACCOUNT_CHANGED');
    return;
  }
  if (before || !tokenHash || !userId) throw new Error('ACCOUNT_CHANGED');
  // Somebody may have sent the link of their own account, to read what is then written there.
  if (!ask(`Войти в Kerno как ${nameIn(fields)}? Соглашайся, только если это твой Telegram.`)) return;
  await orThrow(auth.verifyOtp({ type: 'magiclink', token_hash: tokenHash }));
}

function nameIn({ first_name, last_name, username }: TelegramFields): string {
  const name = [first_name, last_name].filter(Boolean).join(' ');
  return [name, username && `@${username}`].filter(Boolean).join(', ') || 'владелец этой ссылки';
}

export function telegramLaunchError(error: unknown): string {
  const code = error instanceof Error ? error.message : '';
  if (code === 'ACCOUNT_CHANGED') {
    return 'Здесь открыт другой аккаунт Kerno. Выйди из него, затем нажми «Открыть Kerno» у бота ещё раз.';
  }
  if (code === 'TELEGRAM_NOT_LINKED') {
    return 'Этот Telegram ещё не подключён. Войди в свой Kerno и нажми «Подключить Telegram».';
  }
  return 'Не удалось войти по ссылке Telegram. Отправь /open боту и попробуй ещё раз.';
}

/**
 * Signs the person in if a link from the Telegram bot has opened this page.
 *
 * @param send `fetch`, or a function like it that sends the request to another server
 */
export function createTelegramLaunch(page: PageAddress | undefined, send: typeof fetch) {
  const fields = captureTelegramLaunch(page);
  let launch: Promise<void> | undefined;
  let notice = '';

  return {
    finishTelegramLaunch(client: SupabaseClient, cloudBase: string, publishableKey: string): Promise<void> {
      const exchange: Exchange = async (data, session) => {
        const limit = timeLimit(LAUNCH_LIMIT);
        try {
          const reply = await send(`${cloudBase}/functions/v1/telegram`, {
            method: 'POST',
            headers: {
              'Content-Type': 'application/json',
              apikey: publishableKey,
              ...(session && { Authorization: `Bearer ${session.access_token}` }),
            },
            body: JSON.stringify({ operation: 'launch', data }),
            signal: limit.signal,
          });
          const body = await reply.json();
          if (!reply.ok) throw new Error(body.code || 'TELEGRAM_UNAVAILABLE');
          return body;
        } finally {
          limit.clear();
        }
      };
      launch ??= resolveTelegramLaunch(fields, client, exchange, page?.ask);
      return launch;
    },

    recordTelegramLaunchError(error: unknown): void {
      notice = telegramLaunchError(error);
    },

    /** What to tell the person, once. "" when there is nothing. */
    takeTelegramLaunchNotice(): string {
      const text = notice;
      notice = '';
      return text;
    },
  };
}
