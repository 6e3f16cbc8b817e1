/*
 * Draws a section's title in a row, with a button at its end when the caller gives `onAll`. The
 * press goes through `openTile`, as on the collection tiles.
 */
import { StyleSheet } from 'react-native';
import { openTile } from '@/features/activities/tiles/tileProps';
import { Icon } from '@/ui/icons/Icon';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C, GROWTH } from '@/ui/tokens';

/**
 * Without `onAll` the title stands alone. `topGap` is the space above the row, 24 unless the
 * caller sets it.
 */
type Props = { title: string; onAll?: () => void; topGap?: number };

/** The heading of a section. Its button «Все» opens all collections of the section. */
export function ActivityCatalogueHeading({ title, onAll, topGap = 24 }: Props) {
  return (
    <Row style={[styles.row, { marginTop: topGap }]}>
      <Txt
        role="heading"
        size={21}
        weight="serif"
        maxFontSizeMultiplier={GROWTH.heading}
        style={styles.title}
      >
        {title}
      </Txt>
      {onAll && (
        <MotionPressable
          role="button"
          aria-label={`Все: ${title}`}
          onPress={() => openTile(onAll)}
          style={styles.all}
        >
          <Txt size={13} weight="medium" color={C.sageDark} maxFontSizeMultiplier={GROWTH.heading}>
            Все
          </Txt>
          <Icon name="arrow-right" size={14} color={C.sageDark} />
        </MotionPressable>
      )}
    </Row>
  );
}

/**
 * `title` takes the free width, which pushes the button to the far edge. With its margins the
 * button adds only 44 − 8 − 8 = 28 to the height of the row.
 */
const styles = StyleSheet.create({
  row: { gap: 6, marginBottom: 10 },
  title: { flex: 1, letterSpacing: -0.3 },
  // High enough for a finger. The negative margin keeps the title in its place.
  all: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    minWidth: 44,
    minHeight: 44,
    marginVertical: -8,
  },
});
