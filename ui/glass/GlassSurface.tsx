/*
 * Renders a `LiveBlur` for the tones "bar" and "sheet", and a plain filled view for the others. In
 * both cases the surface's own style comes after that of the caller, who can therefore set
 * position and corners, while the background colour of the tone wins.
 */
import type { ReactNode, RefObject } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { LiveBlur } from '@/platform/screen/blur';
import { type GlassTone, glassEdge, TONE_FILLS } from './glassTones';

type Props = {
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
  tone?: GlassTone;
  blurTarget?: RefObject<View | null> | null;
};

/** The glass itself. Screens usually take a `GlassPanel` or a `GlassPressable`, which lay it under their content. */
export function GlassSurface({ children, style, tone = 'bar', blurTarget }: Props) {
  if (tone === 'bar' || tone === 'sheet') {
    return (
      <LiveBlur target={blurTarget} tint="dark" intensity={55} style={[style, styles.blurred]}>
        {children}
      </LiveBlur>
    );
  }
  // "card" and "bubble" would end up as `plain`, with the fill of "control", but `GlassLayer`
  // draws those two itself.
  const fill = tone === 'accent' || tone === 'lens' || tone === 'control' ? styles[tone] : styles.plain;
  return <View style={[style, fill]}>{children}</View>;
}

const styles = StyleSheet.create({
  blurred: { ...glassEdge, backgroundColor: TONE_FILLS.bar },
  accent: { ...glassEdge, backgroundColor: TONE_FILLS.accent, elevation: 2 },
  lens: { ...glassEdge, backgroundColor: TONE_FILLS.lens, elevation: 0 },
  control: { ...glassEdge, backgroundColor: TONE_FILLS.control, elevation: 2 },
  plain: { ...glassEdge, backgroundColor: TONE_FILLS.control, elevation: 0 },
});
