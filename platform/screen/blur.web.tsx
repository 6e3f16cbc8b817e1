import { View, type ViewProps, type ViewStyle } from 'react-native';
import type { FadingBlurProps, LiveBlurProps } from './blur';

export type { FadingBlurProps, LiveBlurProps };

// A browser blurs whatever lies behind an element, so that the target needs no marking.

export function BlurTarget(props: ViewProps) {
  return <View {...props} />;
}

export function LiveBlur({ target: _target, tint: _tint, intensity, style, children }: LiveBlurProps) {
  return <View style={[style, blur(intensity, darkTint), rim]}>{children}</View>;
}

export function FadingBlur({ intensity, style, mask, stops }: FadingBlurProps) {
  const colours = mask.map((colour, index) => `${colour} ${(stops[index] ?? 1) * 100}%`);
  // One element has both the blur and the mask: inside of a masked element, the blur would have nothing to blur.
  return <View style={[style, blur(intensity), css({ maskImage: `linear-gradient(${colours})` })]} />;
}

/** A light edge: without it, dark glass can't be told from a dark page. */
const rim = { boxShadow: 'inset 0 0 0 0.5px rgba(255,245,236,.08), inset 0 1px 0 rgba(255,245,236,.06)' };

/**
 * Over light tiles the labels on the glass could not be read. So the glass darkens what lies behind it, as it does on a
 * phone.
 */
const darkTint = 'brightness(50%)';

function blur(intensity: number, tint = '') {
  return css({ backdropFilter: `saturate(140%) ${tint} blur(${intensity * 0.3}px)` });
}

/** Styles that only a browser knows. */
function css(style: { backdropFilter?: string; maskImage?: string }) {
  return style as ViewStyle;
}
