import { fieldsOf } from '@/domain/base/shapes';
import type { PushNotice, Services } from '@/server/functions/services';
import type { PushService } from './settings';

/** As many as the push service takes in one request. */
const AT_ONCE = 100;
const WAIT = 10_000;
/** A notice of more than 4096 bytes is refused, and a character takes up to four. */
const LONGEST_TEXT = 600;

type Ticket = { status: 'ok' | 'error'; details?: { error?: string } };

/** Hands notices to the push service, and answers those that it may take later: it was out of reach, or has too much to do. */
export async function sendNotices(
  { database, log }: Pick<Services, 'database' | 'log'>,
  service: PushService,
  notices: PushNotice[],
): Promise<PushNotice[]> {
  const left: PushNotice[] = [];
  const batches: PushNotice[][] = [];
  for (let start = 0; start < notices.length; start += AT_ONCE)
    batches.push(notices.slice(start, start + AT_ONCE));
  for (let batch = batches.shift(); batch; batch = batches.shift()) {
    const { status, tickets, problem } = await post(service, batch);
    if (status === REFUSED && batch.length > 1) {
      // One notice is enough for that. The others have to arrive.
      batches.unshift(...inParts(batch, problem));
    } else if (tickets) {
      await readTickets({ database, log }, batch, tickets);
    } else {
      log(`The push service answered ${status}${hints[status] ?? ''}`);
      if (status !== REFUSED) left.push(...batch);
    }
  }
  return left;
}

const REFUSED = 400;
const wrongToken = ': see the setting PUSH_ACCESS_TOKEN';
const hints: Record<string, string> = { 401: wrongToken, 403: wrongToken };

/** By the projects whose tokens they go to, if that was the problem and the service has named them. Otherwise in halves. */
function inParts(notices: PushNotice[], problem: unknown): PushNotice[][] {
  const projects = Object.entries(fieldsOf(fieldsOf(problem).details));
  const projectOf = new Map(
    projects.flatMap(([project, tokens]) =>
      Array.isArray(tokens) ? tokens.map((token): [unknown, string] => [token, project]) : [],
    ),
  );
  const parts = new Map<string | undefined, PushNotice[]>();
  for (const notice of notices) {
    const project = projectOf.get(notice.token);
    parts.set(project, [...(parts.get(project) ?? []), notice]);
  }
  const middle = Math.ceil(notices.length / 2);
  return parts.size > 1 ? [...parts.values()] : [notices.slice(0, middle), notices.slice(middle)];
}

async function readTickets(
  { database, log }: Pick<Services, 'database' | 'log'>,
  notices: PushNotice[],
  tickets: Ticket[],
) {
  for (const [place, { status, details }] of tickets.entries()) {
    if (details?.error === 'DeviceNotRegistered') {
      await database.query('DELETE FROM push_tokens WHERE token = $1', [notices[place]?.token]);
    } else if (status !== 'ok') {
      // The ticket's own message names the token.
      log(`A push notice was refused: ${details?.error ?? 'no reason given'}`);
    }
  }
}

/** Answers a ticket for each notice, if the service has taken them. */
async function post(
  { address, accessToken }: PushService,
  notices: PushNotice[],
): Promise<{ status: number | string; tickets?: Ticket[]; problem?: unknown }> {
  try {
    const response = await fetch(address, {
      method: 'POST',
      headers: {
        'Content-Type': 'application/json',
        ...(accessToken && { Authorization: `Bearer ${accessToken}` }),
      },
      body: JSON.stringify(notices.map(messageOf)),
      signal: AbortSignal.timeout(WAIT),
    });
    const { status } = response;
    // What is in the way of the service may answer with a page.
    const { data, errors } = await response.json().catch(() => ({}));
    return response.ok ? { status, tickets: data } : { status, problem: errors?.[0] };
  } catch (error) {
    return { status: `nothing: ${error}` };
  }
}

function messageOf({ token, title, body, channel, data }: PushNotice) {
  const characters = [...body];
  return {
    to: token,
    title,
    body: characters.length > LONGEST_TEXT ? `${characters.slice(0, LONGEST_TEXT).join('')}…` : body,
    data,
    channelId: channel,
    // Only a high one wakes a sleeping phone.
    priority: 'high',
    sound: 'default',
  };
}
