import { LinearGradient } from 'expo-linear-gradient';
import { StyleSheet } from 'react-native';
import { C } from '@/ui/tokens';

type Props = {
  edge: 'top' | 'bottom';
  /** The height in which the content is covered completely, because text of the header or band lies over it there. */
  solid: number;
  /** The height beyond that in which the content fades out. */
  fade: number;
  /** The colour behind the content, into which it fades, as "#RRGGBB". */
  ground?: string;
};

/** Covers scrolling content beneath a header or a band, so that its text doesn't show between the words there. */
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
