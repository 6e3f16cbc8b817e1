import type { Ref } from 'react';
import { StyleSheet, View, type ViewProps } from 'react-native';
import { GlassLayer } from './GlassLayer';
import { cornersOf, flatEdge, flatFill, type GlassTone, glassEdge, toneOf } from './glassTones';

export type GlassPanelProps = ViewProps & {
  ref?: Ref<View>;
  /** What the surface is made of. Without a tone, this depends on the background colour of the style. */
  tone?: GlassTone;
};

/** A view with a surface behind its content: glass or a flat fill, depending on the tone. */
export function GlassPanel({ children, style, tone, ...rest }: GlassPanelProps) {
  const flat = StyleSheet.flatten(style) ?? {};
  const { backgroundColor } = flat;
  const made = tone ?? toneOf(backgroundColor);
  const fill = flatFill(made, backgroundColor);
  if (fill) {
    return (
      <View {...rest} style={[flat, flatEdge(flat.borderColor), { backgroundColor: fill }]}>
        {children}
      </View>
    );
  }
  return (
    <View {...rest} style={[flat, glassEdge, styles.clear]}>
      <GlassLayer tone={made} color={backgroundColor} style={cornersOf(flat)} />
      {children}
    </View>
  );
}

export function GlassRow({ style, ...rest }: GlassPanelProps) {
  return <GlassPanel {...rest} style={[styles.row, style]} />;
}

const styles = StyleSheet.create({
  clear: { backgroundColor: 'transparent', overflow: 'visible' },
  row: { flexDirection: 'row', alignItems: 'center' },
});
