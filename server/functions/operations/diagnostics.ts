import { isRecord } from '@/domain/base/shapes';
import { readAccount } from '@/server/functions/accounts';
import type { Operation } from '@/server/functions/operation';
import { Refusal } from '@/server/functions/refusal';
import { countTry } from '@/server/functions/tries';

const MOST_EVENTS = 80;
/** How often one account may report in a day. Even a phone in trouble does so only a few times an hour. */
const limits = { limit: 300, period: 86_400_000 };

const fields = {
  code: 'string',
  platform: 'string',
  fatal: 'boolean',
  release: 'string',
  at: 'number',
} as const;

/** Keeps what phones report about themselves: codes, never anything that a person wrote. */
export const diagnostics: Operation<'diagnostics'> = async ({ services, caller, body: { events } }) => {
  if (!Array.isArray(events) || events.length > MOST_EVENTS) throw new Refusal('INVALID_REQUEST');
  await readAccount(services.database, caller.id, services.now());
  // A phone sends its reports until they are taken, so one that is broken must not hold up the others.
  const reports = events.flatMap((event) => readReport(event) ?? []);
  if (reports.length === 0) return {};
  const { database, now } = services;
  // Reports above the limit are dropped without an error. Otherwise the phone would send them again for ever.
  if (await countTry(database, `diagnostics:${caller.id}`, { ...limits, now: now() })) {
    await database.query(
      'INSERT INTO diagnostics (user_id, event, created_at) SELECT $1, event, $3 FROM unnest($2::text[]) event',
      [caller.id, reports.map((report) => JSON.stringify(report)), now()],
    );
  }
  return {};
};

function readReport(event: unknown): object | null {
  if (!isRecord(event)) return null;
  const names = Object.keys(fields) as (keyof typeof fields)[];
  const fits = names.every(
    (name) => typeof event[name] === fields[name] && String(event[name]).length <= 100,
  );
  return fits ? Object.fromEntries(names.map((name) => [name, event[name]])) : null;
}
