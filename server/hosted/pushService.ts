import { fieldsOf } from '@/domain/base/shapes';
import type { PushNotice, Services } from '@/server/functions/services';
import type { PushService } from './settings';

/** As many as the push service takes in one request. */
const AT_ONCE = 100;
const WAIT = 10_000;
/** In characters, of which each takes up to four bytes. The push service refuses notices of more than 4096 bytes. */
const LONGEST_TEXT = 600;

/** In seconds. The phones' own push service (FCM) refuses to keep a notice for longer than four weeks. */
const LONGEST_KEPT = 28 * 24 * 60 * 60;

/** What the service says of a notice when it takes it, and once more in a receipt when it has passed it on. */
type Ticket = { status: 'ok' | 'error'; id?: string; details?: { error?: string } };

type Parts = Pick<Services, 'database' | 'log' | 'now'>;

/**
 * Hands notices to the push service. Returns those that have to be sent again later, for example since the service was
 * out of reach.
 *
 * @param taken called with the notices that the service has taken
 */
export async function sendNotices(
  { database, log, now }: Parts,
  service: PushService,
  given: PushNotice[],
  taken?: (notices: PushNotice[], tickets: Ticket[]) => void,
): Promise<PushNotice[]> {
  const begun = now();
  const notices = given.filter(({ until }) => until === undefined || until > begun);
  const left: PushNotice[] = [];
  const batches: PushNotice[][] = [];
  for (let start = 0; start < notices.length; start += AT_ONCE)
    batches.push(notices.slice(start, start + AT_ONCE));
  for (let batch = batches.shift(); batch; batch = batches.shift()) {
    const messages = batch.map((notice) => messageOf(notice, begun));
    const { status, answer, problem } = await post<Ticket[]>(service, service.address, messages);
    if (status === REFUSED && batch.length > 1) {
      // A single bad notice makes the service refuse all of them. They are sent again in parts, so that the good ones
      // arrive.
      batches.unshift(...inParts(batch, problem));
    } else if (answer) {
      await readTickets({ database, log }, batch, answer);
      taken?.(batch, answer);
    } else {
      log(`The push service answered ${status}${hints[status] ?? ''}`);
      if (status !== REFUSED) left.push(...batch);
    }
  }
  return left;
}

/** Milliseconds after which the push service has passed on most notices. */
const PASSED_ON = 20_000;

/**
 * Asks the push service whether it could pass on the notices that it took. If the phones' own service (FCM) refuses our
 * key, nobody gets any notice, and only these receipts tell so. Each instance asks until it has got receipts once.
 */
export function receiptsOf(parts: Parts, service: PushService, wait = PASSED_ON) {
  let looked = false;
  return async (notices: PushNotice[], tickets: Ticket[]): Promise<void> => {
    const ids = tickets.flatMap(({ id }) => id ?? []);
    if (looked || ids.length === 0) return;
    looked = true;
    await new Promise((resolve) => setTimeout(resolve, wait));
    const address = new URL('getReceipts', service.address).href;
    const { answer: receipts = {} } = await post<Record<string, Ticket>>(service, address, { ids });
    looked = Object.keys(receipts).length > 0;
    const found = tickets.map(({ id }): Ticket => receipts[id ?? ''] ?? { status: 'ok' });
    await readTickets(parts, notices, found);
  };
}

const REFUSED = 400;
const wrongToken = ': see the setting PUSH_ACCESS_TOKEN';
const hints: Record<string, string> = { 401: wrongToken, 403: wrongToken };

/**
 * Splits notices that the service has refused together. When it refuses tokens of several Expo projects in one request,
 * it names the projects, and each gets a part of its own. Otherwise there are two halves.
 */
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

const keyHints: Record<string, string> = {
  InvalidCredentials: '. No phone gets any: give the Expo project a new FCM key',
  MismatchSenderId:
    '. The FCM key in the Expo project is not of the Firebase project in google-services.json',
};

async function readTickets(
  { database, log }: Pick<Services, 'database' | 'log'>,
  notices: PushNotice[],
  tickets: Ticket[],
) {
  const reasons = new Set<string>();
  for (const [place, { status, details }] of tickets.entries()) {
    if (details?.error === 'DeviceNotRegistered') {
      await database.query('DELETE FROM push_tokens WHERE token = $1', [notices[place]?.token]);
    } else if (status !== 'ok') {
      // Only the code of the error is logged, since its message contains the phone's token.
      reasons.add(details?.error ?? 'no reason given');
    }
  }
  for (const reason of reasons) log(`A push notice was refused: ${reason}${keyHints[reason] ?? ''}`);
}

async function post<Answer>(
  { accessToken }: PushService,
  address: string,
  question: object,
): Promise<{ status: number | string; answer?: Answer; problem?: unknown }> {
  try {
    const response = await fetch(address, {
      method: 'POST',
      headers: {
        'Content-Type': 'application/json',
        ...(accessToken && { Authorization: `Bearer ${accessToken}` }),
      },
      body: JSON.stringify(question),
      signal: AbortSignal.timeout(WAIT),
    });
    const { status } = response;
    // A proxy before the service may answer with a page instead of JSON.
    const { data, errors } = await response.json().catch(() => ({}));
    return response.ok ? { status, answer: data } : { status, problem: errors?.[0] };
  } catch (error) {
    return { status: `nothing: ${error}` };
  }
}

function messageOf({ token, title, body, channel, data, tag, until }: PushNotice, now: number) {
  const characters = [...body];
  return {
    to: token,
    title,
    body: characters.length > LONGEST_TEXT ? `${characters.slice(0, LONGEST_TEXT).join('')}…` : body,
    data,
    tag,
    channelId: channel,
    // A notice of lower priority doesn't wake a sleeping phone.
    priority: 'high',
    sound: 'default',
    // Without `ttl`, a phone that was off gets the notice even weeks later.
    ...(until && { ttl: Math.min(Math.ceil((until - now) / 1000), LONGEST_KEPT) }),
  };
}
