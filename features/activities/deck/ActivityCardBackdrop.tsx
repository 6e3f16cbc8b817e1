/*
 * Passes the preview's texts and the deck's measurements to the shared card face.
 */
import type { CardPreview } from '@/ui/activity/cardNavigation';
import { ActivityPortalFace, type PortalFaceProps } from './ActivityPortalFace';

type Props = Pick<
  PortalFaceProps,
  'width' | 'height' | 'layer' | 'stackColor' | 'footerHeight' | 'titleFontLimit'
> & { preview: CardPreview };

/** The face of a neighbouring card. */
export function ActivityCardBackdrop({ preview: { title, description, matched }, ...face }: Props) {
  // `preview` keeps its links disabled and leaves out the test IDs of the copy.
  return <ActivityPortalFace {...face} preview title={title} description={description} matched={matched} />;
}
