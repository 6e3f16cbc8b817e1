import type { Wish } from '@/domain/records/wishes';
import { wishAuthorName } from '@/domain/space/wishes';

/** Whose wish it is, and of which kind. */
export function wishByline(names: Parameters<typeof wishAuthorName>[0], wish: Wish): string {
  return [wishAuthorName(names, wish) || 'Автор не указан', wish.category].filter(Boolean).join(' · ');
}
