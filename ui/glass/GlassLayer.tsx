import { type RefObject, useContext } from 'react';
import { type ColorValue, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { C } from '@/ui/tokens';
import { GlassSurface } from './GlassSurface';
import { GlassTarget } from './glassContexts';
import { cornersOf, flatFill, type GlassTone } from './glassTones';

type Props = {
  /** The corners, which have to be those of the parent. */
  style?: StyleProp<ViewStyle>;
  tone?: GlassTone;
  /** Tints the flat tones, "card" and "bubble". */
  color?: ColorValue;
  interactive?: boolean;
  blurTarget?: RefObject<View | null> | null;
  /** Lets nothing shine through flat tones. */
  opaque?: boolean;
};

/** Fills its parent with glass. Render it before the content. */
export function GlassLayer({ style, tone = 'card', color, interactive, blurTarget, opaque }: Props) {
  const target = useContext(GlassTarget);
  const fill = flatFill(tone, color);
  if (fill) {
    return (
      <View aria-hidden style={[styles.layer, { backgroundColor: opaque ? C.paper : fill }, style]}>
        {opaque && <View style={[StyleSheet.absoluteFill, { backgroundColor: fill }]} />}
      </View>
    );
  }
  return (
    <View style={[styles.glass, interactive ? styles.open : styles.shut, style]}>
      <GlassSurface
        tone={tone}
        blurTarget={blurTarget ?? target}
        style={[StyleSheet.absoluteFill, cornersOf(StyleSheet.flatten(style)), styles.clipped]}
      />
    </View>
  );
}

// Without `zIndex`, a browser would paint the layer over SVG drawings that follow it.
const behind = { ...StyleSheet.absoluteFill, zIndex: -1 } as const;

const styles = StyleSheet.create({
  // A browser knows "box-none" only from a style sheet.
  open: { pointerEvents: 'box-none' },
  shut: { pointerEvents: 'none' },
  layer: { ...behind, pointerEvents: 'none', overflow: 'hidden' },
  glass: behind,
  clipped: { overflow: 'hidden' },
});
