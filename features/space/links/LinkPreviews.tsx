import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import type { LinkPreview } from '@/domain/base/common';
import { extractLinkURLs } from '@/domain/links/linkPreview';
import { LinkPreviewCard } from './LinkPreviewCard';
import { useKeepPreview, useLinkPreview } from './useLinkPreview';

type Props = {
  text: string | null | undefined;
  /** Links that get no card here, since the screen already shows one for them. Written as `linkURL` returns them. */
  exclude?: readonly string[];
  /** The previews that are stored with the text. */
  initial?: readonly LinkPreview[];
  /** Called once for a link, with a fetched preview that differs from the stored one. */
  onPreview?: (preview: LinkPreview) => void;
  limit?: number;
  style?: StyleProp<ViewStyle>;
};

export function LinkPreviews({ text, exclude = [], initial, onPreview, limit = 3, style }: Props) {
  const links = extractLinkURLs(text ?? '', limit + exclude.length)
    .filter((link) => !exclude.includes(link))
    .slice(0, limit);
  if (links.length === 0) return null;
  return (
    <View style={[styles.column, style]}>
      {links.map((link) => (
        <FetchedCard
          key={link}
          link={link}
          stored={initial?.find(({ url }) => url === link)}
          onPreview={onPreview}
        />
      ))}
    </View>
  );
}

type CardProps = Pick<Props, 'onPreview'> & { link: string; stored: LinkPreview | undefined };

function FetchedCard({ link, stored, onPreview }: CardProps) {
  const { preview, loading } = useLinkPreview(link, stored);
  useKeepPreview(preview, stored, onPreview);
  return <LinkPreviewCard url={link} preview={preview} loading={loading} />;
}

const styles = StyleSheet.create({
  column: { gap: 8 },
});
