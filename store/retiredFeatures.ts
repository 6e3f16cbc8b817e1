import { fieldsOf, isRecord, isText } from '@/domain/base/shapes';
import type { RetiredAction } from './actions';

/**
 * The application once had a cat to care for, evenings in its company, a monthly questionnaire and stories.
 * What they left behind in stored states and on phones is taken away here.
 */

export const retiredActivityActions: ReadonlySet<string> = new Set<RetiredAction['type']>([
  'STORY_LIKE',
  'STORY_SAVE',
  'POST_SUBMIT',
  'CHECKIN',
  'CHECKIN_FREQUENCY',
  'PAIR_CHECKIN_OPEN',
  'PAIR_CHECKIN_SAVE',
]);

type Fields = Record<string, unknown>;

/** Whether a notification that this phone has planned or shows belongs to a feature that was removed. */
export function isRetiredNotification(request: {
  identifier: string;
  content: { data?: Record<string, unknown> | null };
}): boolean {
  const { identifier, content } = request;
  if (identifier === 'brenta-pet-care' || identifier.startsWith('brenta-ritual-checkin')) return true;
  const { eventKind, targetId, checkinSessionId } = fieldsOf(content.data);
  return eventKind === 'pet' || targetId === 'checkin' || Boolean(checkinSessionId);
}

const titles = ['Добыча на двоих', 'Штаб требует ремонта', 'Кот заказал свидание'];

const catWords =
  /Персик|питом(?:ец|ца|цу|цем)|кошач|в логове|новоселье|забота о коте|(?:^|[^а-яё])кот(?:а|у|ом|е)?(?![а-яё])/i;

const hasTitle = (text: unknown): boolean => isText(text) && titles.some((title) => text.includes(title));
const tellsOfCat = (text: unknown): boolean => hasTitle(text) || (isText(text) && catWords.test(text));

/**
 * Removes from a stored state what is left of the cat for which pairs once cared. Missing fields stay missing, and what
 * can't be read stays as it is.
 */
export function retireCompanionData(stored: Fields): Fields {
  const { sharedEvents, messages, pointHistory, activityStarts, rewardCounts } = stored;
  const evenings = new Set(
    (Array.isArray(sharedEvents) ? sharedEvents : []).filter(isCatEvening).map(({ id }) => id),
  );
  return {
    ...stored,
    ...(Array.isArray(sharedEvents) && {
      sharedEvents: sharedEvents.map((event) => (isCatEvening(event) ? withoutCat(event) : event)),
    }),
    ...(Array.isArray(messages) && { messages: withoutCatMessages(messages, evenings) }),
    ...(Array.isArray(pointHistory) && {
      pointHistory: pointHistory.filter((entry) => {
        const { source, label } = fieldsOf(entry);
        return source !== 'care' && source !== 'purchase' && !hasTitle(label);
      }),
    }),
    ...(isRecord(activityStarts) && { activityStarts: withoutKeys(activityStarts, /:coop:/) }),
    ...(isRecord(rewardCounts) && { rewardCounts: withoutKeys(rewardCounts, /:(?:care-|pet-game)/) }),
  };
}

const withoutKeys = (map: Fields, retired: RegExp): Fields =>
  Object.fromEntries(Object.entries(map).filter(([key]) => !retired.test(key)));

const isCatEvening = (event: unknown): event is Fields =>
  isRecord(event) && fieldsOf(event.activity).kind === 'coop';

function withoutCat({ activity, ...event }: Fields): Fields {
  const { title } = event;
  const named = titles.some((retired) => retired === title) || title === fieldsOf(activity).title;
  return named ? { ...event, title: 'Совместный вечер' } : event;
}

function withoutCatMessages(messages: unknown[], evenings: ReadonlySet<unknown>): unknown[] {
  const isOfCat = (message: unknown): boolean => {
    const { eventKind, from, forwardedFrom, scheduledEventId, targetId, text } = fieldsOf(message);
    if (eventKind === 'pet') return true;
    if (from !== 'system' && fieldsOf(forwardedFrom).from !== 'system') return false;
    const ofEvening = eventKind === 'calendar' && evenings.has(scheduledEventId ?? targetId);
    return (!eventKind || ofEvening) && tellsOfCat(text);
  };
  const dropped = new Set(messages.filter(isOfCat).map((message) => fieldsOf(message).id));
  return messages
    .filter((message) => !isOfCat(message))
    .map((message) => {
      if (!isRecord(message) || !dropped.has(fieldsOf(message.replyTo).id)) return message;
      const { replyTo: _quote, ...rest } = message;
      return rest;
    });
}
