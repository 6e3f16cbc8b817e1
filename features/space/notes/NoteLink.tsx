/*
 * Draws a link node as a preview card. What the note has stored goes into `useLinkPreview`, and
 * the card shows the preview and loading state that come back, with the title and description of
 * the node itself.
 */
import { StyleSheet } from 'react-native';
import { useCloudMediaUri } from '@/cloud/media/useCloudMediaUri';
import { linkHost } from '@/domain/links/linkPreview';
import type { NoteLink as LinkNode } from '@/domain/records/notes';
import { LinkPreviewCard } from '@/features/space/links/LinkPreviewCard';
import { useLinkPreview } from '@/features/space/links/useLinkPreview';
import { bundledAddress } from '@/platform/files/bundledFiles';
import { builtInPhoto } from '@/ui/kit/photos';

/** A link of a note that is only read: what is fetched for it is shown, and not stored. */
export function NoteLink({ node }: { node: LinkNode }) {
  const { url, title, description } = node;
  const builtIn = builtInPhoto(node.imageKey);
  // The note's own image goes first, and `||` also passes over an empty address, so a bundled
  // photo can take its place.
  const imageUri = useCloudMediaUri(node.imageUri) || (builtIn ? bundledAddress(builtIn) : undefined);
  const stored = { url, title, description, imageUri, preview: node.preview ?? 'unavailable' };
  const { preview, loading } = useLinkPreview(url, stored);
  // A title that only repeats the host is left out.
  return (
    <LinkPreviewCard
      url={url}
      preview={preview}
      loading={loading}
      title={title === linkHost(url) ? undefined : title}
      description={description}
      style={styles.card}
    />
  );
}

const styles = StyleSheet.create({
  card: { marginVertical: 11 },
});
