import type { LinearGradientProps } from 'expo-linear-gradient';
import { StyleSheet, View, type ViewStyle } from 'react-native';

export type { LinearGradientProps };

/**
 * The package's own gradient measures itself and renders again whenever its size changes. With dozens of them on a page
 * this slowed each press down. Here the browser works out the angle.
 */
export function LinearGradient(props: LinearGradientProps) {
  const { colors, locations, start, end, dither: _, style, children, ...rest } = props;
  const [fromX, fromY] = pointOf(start, [0, 0]);
  const [toX, toY] = pointOf(end, [0, 1]);
  const [dx, dy] = [toX - fromX, toY - fromY];
  const stops = colors.map((colour, index) => {
    const place = locations?.[index];
    return place ? `${String(colour)} ${100 * place}%` : String(colour);
  });
  const fill = (angle: string) => css({ backgroundImage: `linear-gradient(${angle}, ${stops})` });
  const { width, height } = StyleSheet.flatten(style) ?? {};
  const known = typeof width === 'number' && typeof height === 'number';
  if (known || dx === 0 || dy === 0) {
    const slope = known ? Math.atan2(dy * height, dx * width) : Math.atan2(dy, dx);
    const angle = 90 + (slope * 180) / Math.PI;
    return (
      <View {...rest} style={[style, fill(`${angle}deg`)]}>
        {children}
      </View>
    );
  }
  // `cqh` and `cqw` are sizes of the container, and work only inside it. So the gradient gets an element of its own.
  const angle = `calc(90deg + atan2(${100 * dy}cqh, ${100 * dx}cqw))`;
  return (
    <View {...rest} style={[style, css({ containerType: 'size' })]}>
      <View style={[StyleSheet.absoluteFill, css({ borderRadius: 'inherit' }), fill(angle)]} />
      {children}
    </View>
  );
}

function pointOf(point: LinearGradientProps['start'], usual: [number, number]): readonly [number, number] {
  if (!point) return usual;
  return Array.isArray(point) ? [point[0], point[1]] : [point.x, point.y];
}

/** Styles that only a browser knows. */
function css(style: { backgroundImage?: string; containerType?: string; borderRadius?: string }) {
  return style as ViewStyle;
}
