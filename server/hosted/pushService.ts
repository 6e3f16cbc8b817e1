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
    const { status, tickets } = await post(service, batch);
    if (status === REFUSED && batch.length > 1) {
      // One notice is enough for that, such as one to a phone with another project's token. The others have to arrive.
      const middle = Math.ceil(batch.length / 2);
      batches.unshift(batch.slice(0, middle), batch.slice(middle));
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
): Promise<{ status: number | string; tickets?: Ticket[] }> {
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
    const text = await response.text();
    return { status: response.status, tickets: response.ok ? JSON.parse(text).data : undefined };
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
