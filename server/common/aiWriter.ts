import type { FunctionSettings } from '@/server/functions/services';

type Environment = Record<string, string | undefined>;

/**
 * How many selections of cards all pairs together may order in a day. This limits what the outside service can cost.
 */
const ORDERS_A_DAY = 1000;

/**
 * Reads the settings of the outside service that writes selections of cards. Answers nothing if none is set.
 *
 * @param Problem thrown for a wrong setting. Its message never holds the value, which may be the key
 */
export function readAiWriter(
  { AI_WRITER: address, AI_WRITER_KEY: key = '', AI_WRITER_LIMIT: limit }: Environment,
  Problem: new (message: string) => Error,
): FunctionSettings['aiWriter'] {
  if (!address) return undefined;
  if (!URL.canParse(address) || !/^https?:/i.test(address)) {
    throw new Problem('AI_WRITER is no address: it begins with https:// or http://.');
  }
  if (!/^[!-~]*$/.test(key)) throw new Problem('AI_WRITER_KEY has a character that no key can have.');
  const ordersADay = Number(limit || ORDERS_A_DAY);
  if (!Number.isInteger(ordersADay) || ordersADay < 0) {
    throw new Problem('AI_WRITER_LIMIT is the most selections that are ordered a day: a whole number.');
  }
  return { address, key, ordersADay };
}
