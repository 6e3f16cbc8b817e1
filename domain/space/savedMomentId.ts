import type { Person } from '@/domain/base/common';
import type { MomentSource } from '@/domain/records/moments';

const PREFIX = 'saved-moment:';

/** One source has one moment, whichever partner saves it. */
export function savedMomentId({ kind, id, cardId, round }: MomentSource): string {
  return `${PREFIX}${JSON.stringify([kind, id, cardId ?? '', round ?? ''])}`;
}

/** The picture of a wish or of an answer is named after the moment that shows it. */
export const isOfSavedMoment = (pictureId = ''): boolean => pictureId.startsWith(PREFIX);

/** The source of a moment of one's own, for words that can't stay in the moment for which they were written. */
export const apartSource = (momentId: string, writer: Person): MomentSource => ({
  kind: 'own',
  id: `${writer}:${momentId}`,
});
