import type { Wish } from '@/domain/records/wishes';
import { wishAuthorName } from '@/domain/space/wishes';

export function wishByline(names: Parameters<typeof wishAuthorName>[0], wish: Wish): string {
  return [wishAuthorName(names, wish) || 'Автор не указан', wish.category].filter(Boolean).join(' · ');
}
