/*
 * Draws a title on a coloured ground with a faint icon or a face in the corner. The ground colour
 * decides the ink, and the ink in turn decides the shades of the icon and the title, so a caller
 * passes just `tone`. The title is adapted by useGenderText before it is either spoken or shown.
 */
import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { QuietCardFinish } from '@/ui/glass/QuietCardFinish';
import { Icon, iconName } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C, GROWTH } from '@/ui/tokens';
import { ActivityTileFace } from './ActivityTileFace';
import { cataloguePresentationConfig } from './cataloguePresentationConfig';
import { darkInk, surfaceForeground } from './surfaces';
import { openTile, type TileProps } from './tileProps';
import { activityTileTitle } from './tileTitles';

type Props = TileProps & {
  tone?: string;
  /**
   * Changes the font size alone: the line height stays 21, so a much larger size would crowd the
   * lines.
   */
  textSize?: number;
  /** What stands in the corner: a faint icon, or a face. */
  decoration?: 'quiet' | 'face';
  /** The number of the face, for `decoration` "face". */
  variant?: number;
};

/** The tile of a collection that has no picture: its title on a coloured ground. */
export function ActivityTextTile({
  collection: { id, title: authored, cover },
  onOpen,
  adult = false,
  tone = C.cardRaised,
  textSize = 15,
  decoration = 'quiet',
  variant = 0,
  style,
}: Props) {
  // The hook has to run on every render, before any condition. The function it returns is then
  // applied to the title.
  const title = useGenderText()(authored);
  const ink = surfaceForeground(tone);
  // True when the ground is light, since that is when the dark ink is picked. The test needs
  // surfaceForeground to return exactly the value of darkInk.
  const light = ink === darkInk;
  const face = decoration === 'face';
  return (
    <MotionPressable
      role="button"
      aria-label={adult ? `${title} · 18+` : title}
      onPress={() => openTile(onOpen)}
      style={({ pressed }) => [
        styles.tile,
        { backgroundColor: tone, minHeight: face ? 92 : 84, opacity: pressed ? 0.88 : 1 },
        style,
      ]}
    >
      <QuietCardFinish radius={20} />
      <View aria-hidden style={[styles.corner, face ? styles.face : styles.icon]}>
        {face ? (
          <ActivityTileFace variant={variant} />
        ) : (
          <Icon
            name={cataloguePresentationConfig.textIcons[id] ?? iconName(cover?.icon, 'heart')}
            size={25}
            color={light ? '#69434E' : '#E1C5AD'}
          />
        )}
      </View>
      {adult && (
        <Txt size={10} color={ink} style={styles.adult}>
          18+
        </Txt>
      )}
      <View style={styles.titleBlock}>
        <Txt
          size={textSize}
          color={light ? '#35272E' : ink}
          lines={2}
          maxFontSizeMultiplier={GROWTH.tile}
          style={styles.title}
        >
          {activityTileTitle(title)}
        </Txt>
      </View>
    </MotionPressable>
  );
}

/**
 * With a face the tile is at least 92 high. The face ends at 9 + 28 = 37, and the title block
 * starts at 92 − 13 − 42 = 37, so they just meet. A taller face needs a taller tile.
 */
const styles = StyleSheet.create({
  tile: { borderRadius: 20, padding: 13, justifyContent: 'flex-end' },
  corner: { position: 'absolute', top: 9, right: 10, pointerEvents: 'none' },
  face: { width: 36, height: 28, opacity: 0.58 },
  icon: { opacity: 0.3 },
  adult: { marginBottom: 6 },
  titleBlock: { minHeight: 42, justifyContent: 'flex-end' },
  title: { lineHeight: 21 },
});
