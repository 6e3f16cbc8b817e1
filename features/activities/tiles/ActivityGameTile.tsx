/*
 * Renders a game as a pressable card whose colours and description come from the game catalogue,
 * looked up by collection id. An id without an entry still gives a working card, with fallback
 * colours and no description. The adult mark goes into the spoken label as text and onto the plate
 * as a badge, so the visible title is passed through withoutAdultMark.
 */
import { StyleSheet, View } from 'react-native';
import { gameCatalogueColors, gameCataloguePresentation } from '@/host/tabs/gameCatalogue';
import { QuietCardFinish } from '@/ui/glass/QuietCardFinish';
import { Icon, iconName } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C, GROWTH } from '@/ui/tokens';
import { cataloguePresentationConfig } from './cataloguePresentationConfig';
import { openTile, type TileProps } from './tileProps';
import { withAdultMark, withoutAdultMark } from './tileTitles';

/**
 * The wider type lets any string be used as a key. A lookup can therefore give undefined, although
 * the type doesn't say so.
 */
const looks: Record<string, { description: string; surface: string; iconSurface: string }> =
  gameCataloguePresentation;

/** A built-in game: its icon on a plate, its title, and a line about it. */
export function ActivityGameTile({
  collection: { id, title, cover },
  onOpen,
  adult = false,
  style,
}: TileProps) {
  // Undefined for an unlisted id, which is why each later use has a fallback, an optional access
  // or a condition.
  const look = looks[id];
  const plate = look?.iconSurface ?? cataloguePresentationConfig.gameSurface;
  return (
    <MotionPressable
      role="button"
      aria-label={withAdultMark(title, adult)}
      accessibilityHint={look?.description}
      onPress={() => openTile(onOpen)}
      style={({ pressed }) => [
        styles.tile,
        { backgroundColor: look?.surface ?? C.cardRaised, opacity: pressed ? 0.8 : 1 },
        style,
      ]}
    >
      <QuietCardFinish radius={24} />
      <View style={[styles.plate, { backgroundColor: plate }]}>
        <QuietCardFinish radius={20} />
        <Icon name={iconName(cover?.icon, 'grid')} size={28} color={gameCatalogueColors.iconInk} />
        {adult && (
          <View style={styles.badge}>
            <Txt
              maxFontSizeMultiplier={GROWTH.tile}
              size={10}
              color={gameCatalogueColors.badgeText}
              style={styles.badgeText}
            >
              18+
            </Txt>
          </View>
        )}
      </View>
      <Txt maxFontSizeMultiplier={GROWTH.bar} size={15} weight="medium" style={styles.title}>
        {withoutAdultMark(title)}
      </Txt>
      {look && (
        <Txt
          maxFontSizeMultiplier={GROWTH.tile}
          size={13}
          color={gameCatalogueColors.description}
          lines={2}
          style={styles.description}
        >
          {look.description}
        </Txt>
      )}
    </MotionPressable>
  );
}

/**
 * The radii of 24 and 20 are repeated in the two QuietCardFinish elements and have to change
 * together. The badge hangs 3 above and 5 beyond the plate, so clipping the plate would cut it.
 * The description keeps room for two lines (2 × 19 = 38) even when its text fills one.
 */
const styles = StyleSheet.create({
  tile: { borderRadius: 24, borderWidth: 1, borderColor: 'rgba(161,190,242,0.10)', padding: 12 },
  plate: { width: 62, height: 62, borderRadius: 20, alignItems: 'center', justifyContent: 'center' },
  badge: {
    position: 'absolute',
    top: -3,
    right: -5,
    borderRadius: 6,
    paddingHorizontal: 4,
    backgroundColor: gameCatalogueColors.badge,
  },
  badgeText: { lineHeight: 15 },
  title: { marginTop: 12, lineHeight: 21 },
  description: { marginTop: 6, lineHeight: 19, minHeight: 38 },
});
