import { LinearGradient } from 'expo-linear-gradient';
import { StyleSheet } from 'react-native';
import { C } from '@/ui/tokens';

type Props = {
  edge: 'top' | 'bottom';
  /** How far nothing of the content may show: words stand there. */
  solid: number;
  /** How far it is still to be seen beyond that, sinking. */
  fade: number;
  /** What the content lies on, as "#RRGGBB". */
  ground?: string;
};

/** Under a scroll edge, which is clear where it begins: a line of text there would show between other words. */
export function EdgeShade({ edge, solid, fade, ground = C.paper }: Props) {
  const height = solid + fade;
  const shade = { colors: [ground, `${ground}F5`, `${ground}00`], stops: [0, solid / height, 1] } as const;
  const bottom = edge === 'bottom';
  return (
    <LinearGradient
      colors={shade.colors}
      locations={shade.stops}
      start={{ x: 0, y: bottom ? 1 : 0 }}
      end={{ x: 0, y: bottom ? 0 : 1 }}
      style={[styles.shade, { [edge]: 0, height }]}
    />
  );
}

const styles = StyleSheet.create({
  shade: { position: 'absolute', left: 0, right: 0, pointerEvents: 'none' },
});
