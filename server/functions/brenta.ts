import type { CloudOperation } from '@/store/functionContract';
import { isGone, sessionHasEnded } from './accounts';
import { answer } from './answer';
import type { Operation } from './operation';
import { accountAction, accountActionPreview } from './operations/accountActions';
import { action, pastAction } from './operations/action';
import { aiExplain } from './operations/aiExplain';
import { aiGenerate } from './operations/aiGenerate';
import { aiStatus } from './operations/aiStatus';
import { diagnostics } from './operations/diagnostics';
import { feedback } from './operations/feedback';
import { inviteAccept, inviteCreate, invitePreview } from './operations/invitations';
import { media, mediaUpload } from './operations/media';
import { profile } from './operations/profile';
import { pushOpen, pushRemove, pushToken } from './operations/push';
import { bootstrap, state } from './operations/state';
import { trialState } from './operations/trialState';
import { Refusal } from './refusal';
import { type Body, operationIn, readBody } from './requestBody';
import type { Services } from './services';

/** What the application can ask for, by the name in the field `operation`. */
const operations: { [Name in CloudOperation]: Operation<Name> } & { trial_state: typeof trialState } = {
  bootstrap,
  state,
  action,
  past_action: pastAction,
  media,
  media_upload: mediaUpload,
  profile,
  invite_create: inviteCreate,
  invite_preview: invitePreview,
  invite_accept: inviteAccept,
  account_action_preview: accountActionPreview,
  account_action: accountAction,
  trial_state: trialState,
  push_token: pushToken,
  push_remove: pushRemove,
  push_open: pushOpen,
  diagnostics,
  feedback,
  ai_status: aiStatus,
  ai_generate: aiGenerate,
  ai_explain: aiExplain,
};

/**
 * The most frequent operations. They check the session themselves, in the query that reads the pair, to save a query.
 */
const lookThemselves: ReadonlySet<unknown> = new Set([state, action]);

/** In bytes: the largest file as base64 text, with room to spare. */
const LONGEST_BODY = 40 * 1024 * 1024;
const SHORT_BODY = 10_000;

export function brenta(request: Request, services: Services): Promise<Response> {
  return answer(request, services, async () => {
    if (request.method !== 'POST') throw new Refusal('INVALID_REQUEST', 405);
    try {
      return await carryOut(request, services);
    } catch (error) {
      // By this code the account's other phones know that they have to delete what they have stored.
      const isClosed = error instanceof Refusal && error.status === 401 && (await isGone(services, request));
      throw isClosed ? new Refusal('ACCOUNT_GONE', 401) : error;
    }
  });
}

async function carryOut(request: Request, services: Services): Promise<object> {
  const caller = await services.holderOf(request);
  if (!caller) return carryOutForAnybody(request, services);
  const { longestBody = LONGEST_BODY, trials } = services.settings;
  // With the setting `trials`, a test may replace the whole state of a pair (`trialState`), with more values than any
  // other request may have.
  const body = await readBody(request, longestBody, trials ? longestBody : undefined);
  const operation = operationIn(body, operations);
  if (!lookThemselves.has(operation) && (await sessionHasEnded(services.database, caller)))
    throw new Refusal('UNAUTHORIZED', 401);
  return operation({ services, caller, body });
}

/**
 * Somebody who has signed out without a connection has no session any more, but notices still reach their phone. So the
 * token of these notices is enough to end them. Everything else is refused.
 */
async function carryOutForAnybody(request: Request, services: Services): Promise<object> {
  const body = await readBody(request, SHORT_BODY).catch((): Body => ({}));
  if (body.operation !== 'push_remove') throw new Refusal('UNAUTHORIZED', 401);
  return pushRemove({ services, body });
}
