import { isText } from '@/domain/base/shapes';
import type { Database } from '@/server/functions/services';

/**
 * What a phone can hear of: one row of one table, in the words in which it asks, such as
 * "pair_revisions pair_id=eq.…".
 */
export type Subject = string;

/** A changed row with its new values, as the database's triggers send it. */
export type Change = { table: 'pair_revisions' | 'account_pair_signals'; record: Record<string, unknown> };

const pairSubject = (pairId: unknown): Subject => `pair_revisions pair_id=eq.${pairId}`;
export const personSubject = (userId: unknown): Subject => `account_pair_signals user_id=eq.${userId}`;

export function subjectOf({ table, record }: Change): Subject {
  return table === 'pair_revisions' ? pairSubject(record.pair_id) : personSubject(record.user_id);
}

/**
 * The subjects that a phone asks for, in its order. "" stands for anything else, of which the phone never hears.
 */
export function subjectsIn(wishes: unknown): Subject[] {
  if (!Array.isArray(wishes)) return [];
  return wishes.map((wish) => {
    const { event, schema, table, filter } = Object(wish);
    return event === 'UPDATE' && schema === 'public' && isText(table) && isText(filter)
      ? `${table} ${filter}`
      : '';
  });
}

/** Everything that concerns this person: themselves and their present pair. */
export async function subjectsOf(database: Database, userId: string): Promise<Subject[]> {
  const pairs = await database.query<{ pair_id: string }>(
    'SELECT pair_id FROM pair_members WHERE user_id = $1',
    [userId],
  );
  return [personSubject(userId), ...pairs.map(({ pair_id: pairId }) => pairSubject(pairId))];
}
