import { linkURL } from '@/domain/links/linkPreview';
import type { Wish } from '@/domain/records/wishes';
import { wishDescription } from '@/domain/space/wishes';
import { LinkPreviewCard } from '@/features/space/links/LinkPreviewCard';

type Props = { wish: Wish; loading?: boolean; onError?: () => void };

export function WishLinkCard({ wish, loading = false, onError }: Props) {
  const url = linkURL(wish.link ?? '');
  if (!url) return null;
  const preview = wish.linkPreview?.url === url ? wish.linkPreview : undefined;
  // A wish without a description gets the one of the linked page. The card then doesn't repeat it.
  const repeated = preview?.description?.trim() === wishDescription(wish).trim();
  return (
    <LinkPreviewCard
      url={url}
      preview={preview}
      loading={loading}
      description={repeated ? '' : preview?.description}
      onError={onError}
    />
  );
}
