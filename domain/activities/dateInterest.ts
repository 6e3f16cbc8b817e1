import { serverNow } from '@/domain/base/clocks';
import { dayStamp } from '@/domain/base/localTime';
import { remembered } from '@/domain/base/remembered';
import { authoredCatalogue } from '@/domain/catalogue/data';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import type { CatalogueData, IndexedMaterial } from '@/domain/catalogue/types';
import { HIDDEN_SUBJECT } from '@/domain/pair/adultContent';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { Person } from '@/domain/records/pairState';

/** People ask for a date by an ordinary message. Its id begins with this mark, and the date's id follows. */
export const dateInterestMark = 'date-interest:';

export const dateInterestId = (materialId: string, unique: string) =>
  `${dateInterestMark}${materialId}:${unique}`;

const WANTED = 'Хочу это свидание – «';
export const dateInterestText = (title = '') => `${WANTED}${title}»`;

/**
 * The id of each date, by the text of a message that asks for it. Only this text, with the built-in title, tells which
 * date an older message is about: its id doesn't name the date.
 */
const datesByText = remembered(
  ({ materials }: CatalogueData) =>
    new Map(materials.filter(({ date }) => date).map(({ id, title }) => [dateInterestText(title), id])),
);

/** The catalogue's date that a message asks for. Undefined for any other message. */
export function dateInterestMaterial({
  id,
  from,
  text,
}: Pick<ChatMessage, 'id' | 'from' | 'text'>): IndexedMaterial | undefined {
  if (from === 'system' || text === HIDDEN_SUBJECT) return undefined;
  // Quotes are checked as messages, too (`currentQuote`), and a damaged one may have no text.
  if (!id.startsWith(dateInterestMark) && !text?.startsWith(WANTED)) return undefined;
  const material = catalogueMaterial(
    id.startsWith(dateInterestMark)
      ? id.slice(dateInterestMark.length, id.lastIndexOf(':'))
      : datesByText(authoredCatalogue).get(text),
  );
  return material?.date ? material : undefined;
}

/** This person's last message of today that asks for the date `materialId`. */
export function todaysDateInterest(
  messages: readonly ChatMessage[],
  person: Person,
  materialId: string,
  now: number = serverNow(),
): ChatMessage | undefined {
  const today = dayStamp(now);
  return messages.findLast(
    (message) =>
      message.from === person &&
      !message.forwardedFrom &&
      dateInterestMaterial(message)?.id === materialId &&
      typeof message.createdAt === 'number' &&
      dayStamp(message.createdAt) === today,
  );
}
