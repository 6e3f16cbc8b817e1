import { setTimeout as pause } from 'node:timers/promises';
import type { DayStamp } from '@/domain/base/common';
import { Refusal } from '@/server/functions/refusal';
import type { Services } from '@/server/functions/services';
import { countTry, uncountTry } from '@/server/functions/tries';
import { SELECTIONS_A_DAY } from './pairCards';

// An order to the AI service that writes cards may cost money even if it fails. So orders are limited here.

const HOUR = 60 * 60_000;
const DAY = 24 * HOUR;
/**
 * How many orders one person may make, failed ones included. A pair gets fewer selections a day, so only somebody whose
 * orders keep failing reaches these limits.
 */
const ORDERS_AN_HOUR = 10;
const ORDERS_A_DAY = 20;
/**
 * In milliseconds: after this time, an order no longer keeps its pair from making another. The AI service is given less
 * time, so this matters only if the server has ended in the middle of an order.
 */
const LONGEST_ORDER = 42_000;

const writing = (pairId: string) => `ai writing:${pairId}`;

/** Notes that the AI service is writing cards for this pair. Answers false if it is doing so already. */
export const beginOrder = async ({ database, now, settings }: Services, pairId: string): Promise<boolean> =>
  !settings.aiWriter || countTry(database, writing(pairId), { limit: 1, period: LONGEST_ORDER, now: now() });

export async function endOrder({ database, settings }: Services, pairId: string): Promise<void> {
  if (!settings.aiWriter) return;
  await database.query('DELETE FROM tries WHERE subject = $1', [writing(pairId)]);
}

export async function othersOrderEnded({ database, now }: Services, pairId: string): Promise<void> {
  const last = now() + LONGEST_ORDER;
  while (now() < last) {
    const open = 'SELECT 1 FROM tries WHERE subject = $1 AND until > $2';
    const rows = await database.query(open, [writing(pairId), now()]);
    if (rows.length === 0) return;
    await pause(500);
  }
}

/**
 * Makes a selection of cards by `work`, and counts it as one of the person's selections of the day, unless it fails.
 * The limit for the pair (`checkDailyLimit`) isn't enough: somebody who is in a new pair would begin at zero.
 */
export async function counted<Result>(
  services: Services,
  { userId, day }: { userId: string; day: DayStamp },
  work: () => Promise<Result>,
): Promise<Result> {
  const { database, now, settings, log } = services;
  const within = (subject: string, limit: number, period: number) =>
    countTry(database, subject, { limit, period, now: now() });
  const selections = `ai selections:${userId}:${day}`;
  if (!(await within(selections, SELECTIONS_A_DAY, 2 * DAY))) throw new Refusal('AI_DAILY_LIMIT');
  try {
    // These limits count failed orders as well, so that a service that always fails isn't asked without end.
    const isPatient =
      (await within(`ai:${userId}`, ORDERS_AN_HOUR, HOUR)) &&
      (await within(`ai of a day:${userId}`, ORDERS_A_DAY, DAY));
    if (!isPatient) throw new Refusal('AI_PROVIDER_UNAVAILABLE');
    const ordersADay = settings.aiWriter?.ordersADay ?? Number.POSITIVE_INFINITY;
    if (!(await within('ai', ordersADay, DAY))) {
      log(`No selection was ordered: AI_WRITER_LIMIT allows ${ordersADay} a day.`);
      throw new Refusal('AI_BUSY');
    }
    return await work();
  } catch (error) {
    await uncountTry(database, selections);
    throw error;
  }
}
