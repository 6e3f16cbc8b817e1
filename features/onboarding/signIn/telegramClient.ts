import type { Session, SupabaseClient } from '@supabase/supabase-js';
import { type CloudProject, serverAddress, withoutSlash } from '@/cloud/client/cloudProject';
import { withAccountDeadline } from '@/cloud/client/sessionValidity';
import { timeLimit } from '@/cloud/client/timeLimit';
import { orThrow } from '@/cloud/signIn/authResult';
import { deviceNow, hearServerTime } from '@/domain/base/clocks';

/** One attempt to sign in with Telegram or to link it. The phone waits until the person has answered the bot. */
export type TelegramChallenge = {
  id: string;
  /** Proves to the server that a request comes from the phone that made the attempt. Never shown or put in a link. */
  secret: string;
  /** Opens the bot. */
  url: string;
  /** By the server's clock. */
  expiresAt: number;
};

export type TelegramFinish = {
  /** The person hasn't answered the bot yet. */
  pending?: boolean;
  // Only for a sign-in: the token that begins the session, the address of the account, and whether the account is new.
  tokenHash?: string;
  email?: string;
  created?: boolean;
};

export type TelegramStatus = {
  linked: boolean;
  /** Whether the pair's dialogue is also copied to a Telegram chat. Always false: our server can't do that. */
  sync: boolean;
  /** Would open the bot to set up that chat. Always empty, so that nothing offers the chat. */
  botUrl: string;
};

type ChallengeKey = Pick<TelegramChallenge, 'id' | 'secret'>;

/** For each operation of the server's Telegram function: what it is sent, and what it replies. */
type Operations = {
  begin: [{ purpose: 'login' | 'link' }, TelegramChallenge];
  finish: [ChallengeKey, TelegramFinish];
  cancel: [ChallengeKey, object];
  status: [object, TelegramStatus];
  setup_notice: [object, object];
  disconnect: [{ removeAccount: true }, object];
};

/**
 * Calls the server's Telegram function. `owner` is the id of the signed-in user, or null if nobody is signed in. If
 * somebody else is signed in when the reply comes, the call fails.
 */
export type TelegramRequest = <Operation extends keyof Operations>(
  operation: Operation,
  body: Operations[Operation][0],
  owner: string | null,
  signal?: AbortSignal,
) => Promise<Operations[Operation][1]>;

type Services = { getCloudClient(): SupabaseClient | undefined; project: CloudProject };

const LIMIT = 20_000;

export function createTelegramRequest({ getCloudClient, project }: Services): TelegramRequest {
  return async (operation, body, owner, signal) => {
    const client = getCloudClient();
    if (!client) throw new Error('CLOUD_NOT_CONFIGURED');
    const sessionOfOwner = async (): Promise<Session | null> => {
      const { session } = (await orThrow(client.auth.getSession())).data;
      if ((session?.user.id ?? null) !== owner) throw new Error('ACCOUNT_CHANGED');
      return session;
    };

    const session = await withAccountDeadline(sessionOfOwner(), LIMIT);
    const limit = timeLimit(LIMIT, signal);
    try {
      const address = `${withoutSlash(project.address)}/functions/v1/telegram`;
      const sent = deviceNow();
      const response = await fetch(serverAddress(project, address), {
        method: 'POST',
        headers: {
          'Content-Type': 'application/json',
          apikey: project.key,
          ...(session && { Authorization: `Bearer ${session.access_token}` }),
        },
        body: JSON.stringify({ operation, ...body }),
        signal: limit.signal,
      });
      hearServerTime(response.headers, sent);
      const reply = await response.json().catch(() => undefined);
      if (!response.ok || !reply) throw new Error(reply?.code || 'TELEGRAM_UNAVAILABLE');
      if (signal?.aborted) throw new Error('TELEGRAM_CANCELLED');
      await sessionOfOwner();
      if (operation === 'disconnect' || (operation === 'finish' && !reply.pending)) tellWatchers();
      return reply;
    } finally {
      limit.clear();
    }
  };
}

const watchers = new Set<() => void>();

/** Calls the listener after each request of this device that may have linked or unlinked Telegram. */
export function watchTelegramStatus(listener: () => void): () => void {
  watchers.add(listener);
  return () => {
    watchers.delete(listener);
  };
}

function tellWatchers() {
  for (const listener of [...watchers]) listener();
}
