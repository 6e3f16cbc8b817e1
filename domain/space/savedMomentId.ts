import type { Person } from '@/domain/base/common';
import type { MomentSource } from '@/domain/records/moments';

/** One source has one moment, whichever partner saves it. */
export function savedMomentId({ kind, id, cardId, round }: MomentSource): string {
  return `saved-moment:${JSON.stringify([kind, id, cardId ?? '', round ?? ''])}`;
}

/** Of the moment of their own that takes up what somebody has written for one that is gone. */
export const apartSource = (momentId: string, writer: Person): MomentSource => ({
  kind: 'own',
  id: `${writer}:${momentId}`,
});
