import { isRecord } from '@/domain/base/shapes';
import { hashOf } from './tags';

/** A list that makes up most of a record, as the deck does in a game of cards. */
export type LongestList = { path: string[]; hash: string };

export function longestListOf(record: unknown): LongestList | undefined {
  const half = JSON.stringify(record ?? null).length / 2;
  const path: string[] = [];
  let value = record;
  while (isRecord(value)) {
    const most = Object.entries(value).find(([, each]) => JSON.stringify(each ?? null).length > half);
    if (!most) return undefined;
    path.push(most[0]);
    value = most[1];
  }
  return Array.isArray(value) ? { path, hash: hashOf(JSON.stringify([path, value])) } : undefined;
}
