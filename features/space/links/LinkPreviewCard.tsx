/*
 * Draws one link as a pressable card with a picture panel, the owner's host, a title and a
 * description. The text is first turned into a normalised link, the given preview is then matched
 * against that link, and the picture comes last, since it depends on the preview. The card
 * requests no preview itself: the caller passes what it has, together with a flag that says
 * whether more is on its way. A press opens the normalised link, not the text as it was written.
 */
import { ActivityIndicator, Image, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useCloudMediaUri } from '@/cloud/media/useCloudMediaUri';
import type { LinkPreview } from '@/domain/base/common';
import { linkHost, linkURL } from '@/domain/links/linkPreview';
import { openLink } from '@/platform/outside/openLink';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { usePictureFailure } from '@/ui/kit/usePictureFailure';
import { C } from '@/ui/tokens';
import { shownHost } from './shownHost';

type Props = {
  /** If this text isn't a link, no card is drawn. */
  url: string;
  preview?: LinkPreview | null;
  loading?: boolean;
  /** Shown instead of the title of the preview. */
  title?: string;
  description?: string;
  style?: StyleProp<ViewStyle>;
  /** The system could not open the link. */
  onError?: () => void;
};

export function LinkPreviewCard({ url, loading = false, style, onError, ...given }: Props) {
  const link = linkURL(url);
  // A preview of another address is ignored, so a caller whose text has just changed can't put the
  // old page's title on the new link.
  const preview = given.preview?.url === link ? given.preview : undefined;
  // Usually a web address. A picture that the page embeds as data is stored in the pair's cloud and loaded from there.
  const picture = useCloudMediaUri(preview?.imageUri);
  // The width of the panel follows `picture` alone. A picture that fails to load gives way to the
  // icon, but the panel stays wide and the texts beside it don't jump.
  const [broken, onPictureError] = usePictureFailure(picture);
  // This return has to stay below the hooks: React needs them in the same order on every render,
  // also when the text stops being a link.
  if (!link) return null;

  const host = linkHost(link);
  // With `||`, an empty title falls through to the next one. If only the host is left, as with
  // "example.org", the title line is left out below, because the owner above it already says the
  // same.
  const title = given.title || preview?.title || host;
  const owner = shownHost(link);
  // Unlike the title, an empty description from the caller counts: `??` keeps it, and so it hides
  // the one of the preview.
  const description = given.description ?? preview?.description;
  // While a stored preview is being refreshed, its title stays on the card instead of the loading
  // text.
  const awaited = loading && !preview;
  return (
    <GlassPressable
      role="link"
      aria-label={`Открыть ссылку: ${title === host ? owner : title}`}
      testID="link-preview"
      onPress={() => openLink(link).catch(() => onError?.())}
      style={[styles.card, style]}
    >
      <View style={[styles.panel, picture ? styles.wide : styles.narrow]}>
        {picture && !broken ? (
          <Image
            source={{ uri: picture }}
            resizeMode="cover"
            onError={onPictureError}
            style={styles.picture}
          />
        ) : loading && !picture ? (
          <ActivityIndicator aria-label="Загрузка" color={C.sageDark} />
        ) : (
          <Icon name="link" size={20} color={C.sageDark} />
        )}
      </View>
      <View style={styles.texts}>
        <Txt size={11} color={C.sageDark}>
          {owner}
        </Txt>
        {(awaited || title !== host) && (
          <Txt weight="semi" lines={2}>
            {awaited ? 'Загружаем превью…' : title}
          </Txt>
        )}
        {description ? (
          <Txt size={12} color={C.muted} lines={2}>
            {description}
          </Txt>
        ) : null}
      </View>
      <Icon name="arrow-up-right" size={16} color={C.muted} />
    </GlassPressable>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 60,
    paddingRight: 12,
    borderRadius: 16,
    backgroundColor: C.card,
  },
  panel: {
    alignSelf: 'stretch',
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    borderTopLeftRadius: 16,
    borderBottomLeftRadius: 16,
    backgroundColor: C.orangeLight,
  },
  wide: { width: 80, minHeight: 80 },
  narrow: { width: 52 },
  picture: { ...StyleSheet.absoluteFill, width: '100%', height: '100%' },
  texts: { flexGrow: 1, flexShrink: 1, minWidth: 0, gap: 2, paddingVertical: 10 },
});
