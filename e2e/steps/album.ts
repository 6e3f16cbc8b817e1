import { addDays, dayStamp, noonOfDay } from '@/domain/base/localTime';
import type { Memory, MomentSource, SavedMoment } from '@/domain/records/moments';
import { savedMomentId } from '@/domain/space/savedMomentId';

/** Photos from today backwards, two on every other day. All show one picture that comes with the application. */
export function albumPhotos(count: number): Memory[] {
  return Array.from({ length: count }, (_, index) => {
    const day = addDays(dayStamp(), -2 * Math.floor(index / 2));
    const createdAt = noonOfDay(day) - index;
    return {
      id: `photo-${index}`,
      title: '',
      date: day,
      isoDate: day,
      imageKey: 'nature',
      visibility: 'shared',
      owner: 'me',
      createdAt,
    };
  });
}

/** A saved moment with Анна's words. It comes below the photos of its day. */
export function oldMoment(source: MomentSource, daysAgo: number, answer: string): SavedMoment {
  const isoDate = addDays(dayStamp(), -daysAgo);
  return {
    id: savedMomentId(source),
    source,
    paired: true,
    answers: { me: answer },
    mediaIds: [],
    createdAt: noonOfDay(isoDate) - 3_600_000,
    isoDate,
    owner: 'me',
  };
}
