import type { PushNotice, Services } from '@/server/functions/services';
import type { PushService } from './settings';

/** As many as the push service takes in one request. */
const AT_ONCE = 100;
const WAIT = 10_000;
/** A notice of more than 4096 bytes is refused, and a character takes up to four. */
const LONGEST_TEXT = 600;

type Ticket = { status: 'ok' | 'error'; details?: { error?: string } };

/** Hands notices to the push service, once: what they tell of is in the dialogue, whatever becomes of them. */
export async function sendNotices(
  { database, log }: Pick<Services, 'database' | 'log'>,
  service: PushService,
  notices: PushNotice[],
): Promise<void> {
  for (let start = 0; start < notices.length; start += AT_ONCE) {
    const batch = notices.slice(start, start + AT_ONCE);
    const tickets = await post(service, batch);
    for (const [place, { status, details }] of tickets.entries()) {
      if (details?.error === 'DeviceNotRegistered') {
        await database.query('DELETE FROM push_tokens WHERE token = $1', [batch[place]?.token]);
      } else if (status !== 'ok') {
        // The ticket's own message names the token.
        log(`A push notice was refused: ${details?.error ?? 'no reason given'}`);
      }
    }
  }
}

async function post({ address, accessToken }: PushService, notices: PushNotice[]): Promise<Ticket[]> {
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
  if (!response.ok) throw new Error(`The push service answered ${response.status}`);
  return JSON.parse(text).data;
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
