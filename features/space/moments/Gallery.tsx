import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { DrawingArtwork } from '@/media/drawing/DrawingArtwork';
import { PairPhoto } from '@/media/photos/PairPhoto';
import { Txt } from '@/ui/kit/Txt';
import { Pressable } from '@/ui/motion/Pressable';
import { C } from '@/ui/tokens';
import type { AlbumEntry } from './story';

/** What a long press on a card does. The controls in the card need it too: the card doesn't notice presses on them. */
export type Hold = { onLongPress?: () => void; delayLongPress: number };

type Props = { media: AlbumEntry[]; height: number; hold: Hold; onOpen: () => void };

/** The first picture of a moment, which stands for all of them. */
export function Gallery({ media, height, hold, onOpen }: Props) {
  const [first] = media;
  if (!first) return null;
  return (
    <Pressable
      {...hold}
      role="button"
      aria-label={`Открыть изображение 1 из ${media.length}`}
      onPress={onOpen}
      style={{ height }}
    >
      {first.drawing?.length ? (
        <DrawingArtwork paths={first.drawing} crop />
      ) : (
        <PairPhoto imageKey={first.imageKey} uri={first.uri} />
      )}
      {media.length > 1 && <Badge text={`1 / ${media.length}`} style={styles.count} />}
      {first.answerName ? <Badge text={first.answerName} style={styles.name} /> : null}
    </Pressable>
  );
}

function Badge({ text, style }: { text: string; style: StyleProp<ViewStyle> }) {
  return (
    <View style={[styles.badge, style]}>
      <Txt size={12} weight="semi" color={C.white} lines={1}>
        {text}
      </Txt>
    </View>
  );
}

const styles = StyleSheet.create({
  badge: {
    position: 'absolute',
    maxWidth: '70%',
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: 14,
    backgroundColor: 'rgba(23,21,22,.66)',
  },
  count: { top: 12, right: 12 },
  name: { bottom: 12, left: 12 },
});
