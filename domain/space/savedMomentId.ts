import type { MomentSource } from '@/domain/records/moments';

/** One source has one moment, whichever partner saves it. */
export function savedMomentId({ kind, id, cardId, round }: MomentSource): string {
  return `saved-moment:${JSON.stringify([kind, id, cardId ?? '', round ?? ''])}`;
}
