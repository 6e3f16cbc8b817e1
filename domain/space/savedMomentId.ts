import type { Person } from '@/domain/base/common';
import type { MomentSource } from '@/domain/records/moments';

const PREFIX = 'saved-moment:';

/** One source has one moment, whichever partner saves it. */
export function savedMomentId({ kind, id, cardId, round }: MomentSource): string {
  return `${PREFIX}${JSON.stringify([kind, id, cardId ?? '', round ?? ''])}`;
}

/** Whether this is a saved moment's cover or a photo in one of its answers. Their ids begin with the moment's. */
export const isOfSavedMoment = (pictureId = ''): boolean => pictureId.startsWith(PREFIX);

/**
 * The source of a new moment for a text that the writer has written for the moment `momentId`, but that can't be saved
 * in it, for example because the partner has deleted that moment.
 */
export const apartSource = (momentId: string, writer: Person): MomentSource => ({
  kind: 'own',
  id: `${writer}:${momentId}`,
});
