import { mediaAnswer, skippedAnswer } from '@/domain/activities/answers';
import { serverNow } from '@/domain/base/clocks';
import { dayStamp } from '@/domain/base/localTime';
import { cutText } from '@/domain/language/cutText';
import type { PairState } from '@/domain/records/pairState';
import type { Wish } from '@/domain/records/wishes';

const LONGEST_TITLE = 100;

/** The wish that is made from an answer. A card makes only one wish a day: a second try edits the first one. */
export function activityWishDraft(
  { wishes, activePerson }: Pick<PairState, 'wishes' | 'activePerson'>,
  cardId: string,
  text: string,
  now: number = serverNow(),
): Wish | undefined {
  const answer = text.trim();
  if (!answer || answer === skippedAnswer || mediaAnswer(answer)) return undefined;
  const id = `activity-wish:${cardId}:${dayStamp(now)}:${activePerson}`;
  const saved = wishes.find((wish) => wish.id === id);
  if (saved) return { ...saved };
  return {
    id,
    title: cutText(answer, LONGEST_TITLE),
    description: answer.length > LONGEST_TITLE ? answer : '',
    subtitle: '',
    category: '',
    imageKey: '',
    done: false,
    visibility: 'shared',
    owner: activePerson,
    author: activePerson,
  };
}
