import { useCloudMediaUri } from '@/cloud/media/useCloudMediaUri';
import type { Wish } from '@/domain/records/wishes';
import { wishCover } from '@/domain/space/wishes';
import { photoOf } from '@/ui/kit/photos';

/** `source` is the cover as an `Image` takes it, and `name` tells covers apart. Null while there is nothing to show. */
export function useCoverPicture(wish: Wish) {
  const cover = wishCover(wish);
  const uri = useCloudMediaUri(cover && 'uri' in cover ? cover.uri : undefined);
  if (uri) return { name: uri, source: { uri } };
  return cover && 'imageKey' in cover ? { name: cover.imageKey, source: photoOf(cover.imageKey) } : null;
}
