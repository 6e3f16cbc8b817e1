/*
 * Small marks shared by the cards, circles and list items of collections. The counter and the
 * adult mark place themselves in a corner of the parent, while the disc takes its place in the
 * layout.
 */
import { StyleSheet, View } from 'react-native';
import { Icon, iconName } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';

/** How many materials a collection has, in the upper left corner of its card. */
export function CollectionCounter({ count, color = C.sageDark }: { count?: number; color?: string }) {
  // Only a missing count hides the counter; a count of 0 is shown.
  if (count === undefined) return null;
  return (
    <Txt
      aria-label={`Материалов: ${count}`}
      size={11}
      color={color}
      maxFontSizeMultiplier={GROWTH.tile}
      style={styles.counter}
    >
      {count}
    </Txt>
  );
}

/** The mark «18+» in the upper right corner of a card. */
export function AdultMark({ color = C.ink }: { color?: string }) {
  return (
    <Txt size={10} weight="semi" color={color} maxFontSizeMultiplier={GROWTH.tile} style={styles.adult}>
      18+
    </Txt>
  );
}

type DiscProps = { icon?: string; color?: string; backgroundColor?: string };

/**
 * `compass` is the fallback for the icon. Without `backgroundColor` the disc is only an outline.
 */
export function CollectionDisc({ icon, color = C.sageDark, backgroundColor }: DiscProps) {
  return (
    <View style={[styles.disc, { backgroundColor }]}>
      <Icon name={iconName(icon, 'compass')} size={26} color={color} />
    </View>
  );
}

/**
 * `zIndex` keeps both corner marks above the artwork, wherever they stand among their siblings.
 */
const styles = StyleSheet.create({
  counter: { position: 'absolute', top: 8, left: 12, zIndex: 1, opacity: 0.8 },
  adult: { position: 'absolute', top: 9, right: 12, zIndex: 1, opacity: 0.85 },
  disc: {
    width: 64,
    height: 64,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 32,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: C.line,
  },
});
