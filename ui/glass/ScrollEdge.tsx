import type { RefObject } from 'react';
import { StyleSheet, View } from 'react-native';
import { FadingBlur } from '@/platform/screen/blur';
import { LinearGradient } from '@/platform/screen/gradient';
import { scrollEdgeMaterial } from './scrollEdges';

export type ScrollEdgeProps = {
  edge?: 'top' | 'bottom';
  height: number;
  /** The content that scrolls under the edge. */
  blurTarget?: RefObject<View | null> | null;
  testID?: string;
  soft?: boolean;
};

/** Lies over scrolling content at the top or bottom of the screen, and has it fade out there. */
export function ScrollEdge({ edge = 'top', height, blurTarget, testID, soft = false }: ScrollEdgeProps) {
  const material = scrollEdgeMaterial(edge === 'top', soft);
  return (
    <View aria-hidden testID={testID} style={[styles.edge, { [edge]: 0, height }]}>
      <FadingBlur
        target={blurTarget}
        tint={soft ? 'systemUltraThinMaterialDark' : 'systemMaterialDark'}
        intensity={material.intensity}
        mask={material.mask}
        stops={material.maskStops}
        style={StyleSheet.absoluteFill}
      />
      <LinearGradient
        colors={material.shade}
        locations={material.shadeStops}
        style={StyleSheet.absoluteFill}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  edge: { position: 'absolute', left: 0, right: 0, pointerEvents: 'none' },
});
