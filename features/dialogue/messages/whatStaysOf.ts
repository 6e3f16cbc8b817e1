import { serverNow } from '@/domain/base/clocks';
import { isPast } from '@/domain/calendar/calendarRules';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { momentForMessage } from '@/domain/space/memories';
import { readableMoments } from '@/domain/space/readableMoments';
import { liveWish } from '@/features/dialogue/sharedEntries/sharedWishes';
import { dateSurpriseKey } from '@/store/dates/dateSurprises';
import { messageMood } from '@/store/dialogue/moodMessages';
import { currentMood } from '@/store/moods/currentMood';
import { sharedNoteTarget } from '@/store/notes/sharedNotes';

/**
 * Says what stays elsewhere when a message is deleted. Whoever has shared a note by mistake, for example, deletes its
 * message first, and would think that the partner can't read the note any more.
 *
 * @param after the state without the message: what has gone along isn't there either
 * @param hasPartner whether somebody else sees the moments. They also get the photo of a message that wasn't sent yet
 * @param isRefused whether the server has refused the message for good. Its photo then leaves the moments, too
 */
export function whatStaysOf(
  after: PairState,
  message: ChatMessage,
  { hasPartner = false, isRefused = false } = {},
): string | undefined {
  const now = serverNow();
  const { id, from, actor = from, sharedNote, sharedWish, targetId, drawing } = message;

  if (sharedNote && !sharedNoteTarget(after, sharedNote, id).readOnly)
    return 'Сама заметка останется в «Заметках».';
  if (sharedWish && liveWish(after, sharedWish)) return 'Само желание останется в «Желаниях».';

  // Another mood may have taken the place of this one.
  const mood = messageMood(message);
  if (mood && actor !== 'system' && currentMood(after, actor, now)?.at === mood.at)
    return 'Само настроение останется.';

  const isAhead = after.dateSurprises.some(
    (date) => dateSurpriseKey(date.id) === targetId && !date.withdrawn && date.scheduledAt > now,
  );
  if (isAhead) return 'Само свидание не отменится.';
  if (after.sharedEvents.some((plan) => plan.id === targetId && !isPast(plan, now)))
    return 'Сам план не отменится.';

  if (isRefused || !momentForMessage(readableMoments(after), message)) return undefined;
  return `${drawing ? 'Рисунок' : 'Фото'} останется в «Моментах»${hasPartner ? ' у вас обоих' : ''}.`;
}
