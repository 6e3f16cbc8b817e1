import type { Database } from './services';

/**
 * Rate limiting: counts one more try at something that could be guessed. Answers whether it is still within `limit`,
 * counted from the first try until `period` milliseconds later.
 */
export async function countTry(
  database: Database,
  subject: string,
  { limit, period, now }: { limit: number; period: number; now: number },
): Promise<boolean> {
  const [row] = await database.query<{ count: number }>(
    `INSERT INTO tries (subject, count, until) VALUES ($1, 1, $2)
     ON CONFLICT (subject) DO UPDATE SET
       count = CASE WHEN tries.until <= $3 THEN 1 ELSE tries.count + 1 END,
       until = CASE WHEN tries.until <= $3 THEN excluded.until ELSE tries.until END
     RETURNING count`,
    [subject, now + period, now],
  );
  return row !== undefined && row.count <= limit;
}

/** Takes back one counted try, which was no wrong guess after all, or an order to the AI that has failed. */
export async function uncountTry(database: Database, subject: string): Promise<void> {
  await database.query('UPDATE tries SET count = count - 1 WHERE subject = $1', [subject]);
}

/**
 * The part of an address that stands for one household or phone. An IPv6 address is cut to its first half, since each
 * household has billions of them.
 */
export function networkOf(address: string): string {
  const [start = ''] = address.split('::');
  return address.includes('.')
    ? address
    : start
        .split(':')
        .slice(0, 4)
        .join(':')
        .replace(/(?::0)+$/, '');
}
