import type { Wish } from '@/domain/records/wishes';
import { useKeepPreview, useLinkPreview } from '@/features/space/links/useLinkPreview';
import { useApp } from '@/store/storeContext';

/** Loads what the page behind a wish's link says, and stores it with the wish. */
export function useWishPreview({ id, link, linkPreview }: Wish) {
  const { dispatch } = useApp();
  const loaded = useLinkPreview(link, linkPreview);
  useKeepPreview(loaded.preview, linkPreview, (preview) =>
    dispatch({ type: 'WISH_PREVIEW', id, url: preview.url, preview }),
  );
  return loaded;
}
