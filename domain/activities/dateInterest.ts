import { dayStamp } from '@/domain/base/localTime';
import { catalogueMaterial, catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { HIDDEN_SUBJECT } from '@/domain/pair/adultContent';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { Person } from '@/domain/records/pairState';

/** "I want this date" is an ordinary message, whose id names the date. */
const PREFIX = 'date-interest:';

export const dateInterestId = (materialId: string, unique: string) => `${PREFIX}${materialId}:${unique}`;

export const dateInterestText = (title = '') => `Хочу это свидание – «${title}»`;

/** Older messages have only their text, and were written with the titles that the application came with. */
const byText = new Map<string, IndexedMaterial>(
  catalogueMaterials.filter(({ date }) => date).map((date) => [dateInterestText(date.title), date]),
);

/** The date that a message asks for, if it does. */
export function dateInterestMaterial({
  id,
  from,
  text,
}: Pick<ChatMessage, 'id' | 'from' | 'text'>): IndexedMaterial | undefined {
  if (from === 'system' || text === HIDDEN_SUBJECT) return undefined;
  if (!id.startsWith(PREFIX)) return byText.get(text);
  const material = catalogueMaterial(id.slice(PREFIX.length, id.lastIndexOf(':')));
  return material?.date ? material : undefined;
}

/** The last message with which this person has asked for the date today. */
export function todaysDateInterest(
  messages: readonly ChatMessage[],
  person: Person,
  materialId: string,
  now: number = Date.now(),
): ChatMessage | undefined {
  const today = dayStamp(now);
  return messages.findLast(
    (message) =>
      message.from === person &&
      dateInterestMaterial(message)?.id === materialId &&
      typeof message.createdAt === 'number' &&
      dayStamp(message.createdAt) === today,
  );
}
