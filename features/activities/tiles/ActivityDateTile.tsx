/*
 * Shows a pressable cover with a one-line title under it and, for adult collections, an 18+ mark.
 * A press goes through openTile, and the cover gets its height and corners from the styles here
 * because ActivityDateCover sets neither.
 */
import { StyleSheet, View } from 'react-native';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';
import { ActivityDateCover } from './ActivityDateCover';
import { openTile, type TileProps } from './tileProps';
import { activityTitleLines } from './tileTitles';

/** A collection of dates: its cover, with the title below. */
export function ActivityDateTile({ collection, onOpen, adult = false, style }: TileProps) {
  return (
    <GlassPressable
      role="button"
      aria-label={collection.title}
      onPress={() => openTile(onOpen)}
      style={({ pressed }) => [{ opacity: pressed ? 0.8 : 1 }, style]}
    >
      <ActivityDateCover collection={collection} style={styles.cover} />
      <View style={styles.caption}>
        <Txt size={15} lines={1} maxFontSizeMultiplier={GROWTH.tile} style={styles.title}>
          {activityTitleLines(collection.title)}
        </Txt>
        {adult && (
          <Txt size={10} color={C.sageDark}>
            18+
          </Txt>
        )}
      </View>
    </GlassPressable>
  );
}

/**
 * At a width of 220 the cover's height of 121 matches the 220 by 121 view box of the drawings, so
 * they show at full size without empty margins.
 */
const styles = StyleSheet.create({
  cover: { height: 121, borderRadius: 20 },
  caption: { marginTop: 8, minHeight: 29, justifyContent: 'flex-end' },
  title: { lineHeight: 21 },
});
