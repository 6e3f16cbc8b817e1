import { StyleSheet, type ViewStyle } from 'react-native';
import { MotionPressable, type MotionPressableProps } from '@/ui/motion/MotionPressable';
import { GlassLayer } from './GlassLayer';
import { cornersOf, flatEdge, flatFill, type GlassTone, glassEdge, toneOf } from './glassTones';

export type GlassPressableProps = MotionPressableProps & {
  /** What the surface is made of. Without a tone, this depends on the background colour of the style. */
  glassTone?: GlassTone;
  opaque?: boolean;
};

/** A pressable on glass. With neither a tone nor a background colour it has no surface of its own. */
export function GlassPressable({ children, style, opaque, glassTone, ...rest }: GlassPressableProps) {
  const surfaceOf = (pressed: boolean) => {
    const own = StyleSheet.flatten(typeof style === 'function' ? style({ pressed }) : style) ?? {};
    const { backgroundColor } = own;
    const glassy = glassTone || (backgroundColor && backgroundColor !== 'transparent');
    return { own, tone: glassy ? (glassTone ?? toneOf(backgroundColor)) : null };
  };
  return (
    <MotionPressable
      {...rest}
      style={({ pressed }): ViewStyle => {
        const { own, tone } = surfaceOf(pressed);
        if (!tone) return own;
        const edge = flatFill(tone) ? flatEdge(own.borderColor) : styles.floating;
        return { ...own, ...edge, backgroundColor: 'transparent' };
      }}
    >
      {({ pressed }) => {
        const { own, tone } = surfaceOf(pressed);
        return (
          <>
            {tone && (
              <GlassLayer
                color={own.backgroundColor}
                tone={tone}
                opaque={opaque}
                interactive={!rest.disabled}
                style={cornersOf(own)}
              />
            )}
            {typeof children === 'function' ? children({ pressed }) : children}
          </>
        );
      }}
    </MotionPressable>
  );
}

const styles = StyleSheet.create({
  floating: { ...glassEdge, overflow: 'visible' },
});
