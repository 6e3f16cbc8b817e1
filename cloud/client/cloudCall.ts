import {
  FunctionsHttpError,
  FunctionsRelayError,
  type Session,
  type SupabaseClient,
} from '@supabase/supabase-js';
import { currentCatalogueUpdate } from '@/domain/catalogue/catalogueUpdate';
import type { CloudCall, CloudOperation } from '@/store/functionContract';
import { type FunctionResult, invokeAiFunction } from './aiRouting';
import { unexplained } from './networkFailure';
import { confirmedSessionFailure, reportSessionFailure, withAccountDeadline } from './sessionValidity';
import { timeLimit } from './timeLimit';

/**
 * Milliseconds without any data moving after which a call is given up. The whole call has no limit: over a slow
 * connection, the whole state of an old pair takes minutes.
 */
const CALL_LIMIT = 20_000;
const longerLimits: Partial<Record<CloudOperation, number>> = { media: 120_000, ai_generate: 45_000 };

const AI_REGION = 'eu-west-3';

type Refreshed = { data: { session: Session | null }; error: unknown };

/** Makes the function by which the application calls the operations of the server. */
export function createCloudCall(getClient: () => SupabaseClient | undefined): CloudCall {
  let refresh: Promise<Refreshed> | undefined;

  /** However many calls were refused at once, the session is refreshed for all of them together. */
  function refreshSession(client: SupabaseClient, refused: Session): Promise<Refreshed> {
    const renew = async () => {
      const current = await client.auth.getSession();
      const token = current.data.session?.access_token;
      if (token && token !== refused.access_token) return current;
      const renewed = await client.auth.refreshSession();
      if (!renewed.error) return renewed;
      // Another window of the browser may have refreshed the session first, or somebody has signed in there.
      const newer = await client.auth.getSession();
      return newer.data.session?.access_token === refused.access_token ? renewed : newer;
    };
    refresh ??= renew().finally(() => {
      refresh = undefined;
    });
    return refresh;
  }

  return async (operation, params, ownerId, signal) => {
    const client = getClient();
    if (!client) throw new Error('CLOUD_NOT_CONFIGURED');
    const session = validSession(await withAccountDeadline(client.auth.getSession()), ownerId);
    if (ownerId && session.user.id !== ownerId) throw new Error('ACCOUNT_CHANGED');

    const limit = timeLimit(longerLimits[operation] ?? CALL_LIMIT, signal);
    const body = {
      operation,
      catalogueSupport: true,
      gameSessionIds: [],
      catalogueTag: currentCatalogueUpdate()?.tag,
      ...params,
    };
    const send = ({ access_token }: Session) => {
      const headers = { Authorization: `Bearer ${access_token}` };
      const options = { body, headers, signal: limit.signal };
      const post = (address: string) => client.functions.invoke(address, options);
      return invokeAiFunction(operation, AI_REGION, post, limit.signal);
    };
    try {
      let result = await send(session);
      if (result.error instanceof FunctionsHttpError && result.error.context.status === 401) {
        const user = session.user.id;
        const renewed = validSession(await withAccountDeadline(refreshSession(client, session)), user);
        if (renewed.user.id !== user) throw new Error('ACCOUNT_CHANGED');
        result = await send(renewed);
      }
      return await replyOf(result);
    } finally {
      limit.clear();
    }
  };
}

function validSession({ data: { session }, error }: Refreshed, userId: string | undefined): Session {
  if (error && !confirmedSessionFailure(error)) throw error;
  if (session && !error) return session;
  reportSessionFailure(userId);
  throw new Error('AUTH_SESSION_EXPIRED');
}

/**
 * The server's reply, or its refusal as an error. The type isn't checked: both sides are built from `CloudOperations`.
 */
async function replyOf<Reply>({ data, error }: FunctionResult): Promise<Reply> {
  if (!error) {
    // The function always answers in JSON. Text comes from somewhere else, such as the sign-in page of a hotel's
    // network.
    if (typeof data === 'string') throw new Error('NETWORK_UNAVAILABLE');
    return data as Reply;
  }
  const answered = error instanceof FunctionsHttpError || error instanceof FunctionsRelayError;
  if (!answered) throw new Error('NETWORK_UNAVAILABLE');
  throw new Error((await refusalCode(error.context)) || unexplained(error.context.status));
}

async function refusalCode(reply: Response): Promise<string | undefined> {
  try {
    const { code } = await reply.json();
    return typeof code === 'string' ? code : undefined;
  } catch {
    return undefined;
  }
}
