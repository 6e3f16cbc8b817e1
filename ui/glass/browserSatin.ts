import type { ViewStyle } from 'react-native';
import { C } from '@/ui/tokens';
import { contentEdge, type GlassTone, TONE_FILLS } from './glassTones';

// Another look of the surfaces, for browsers: satin in place of glass. With `glassAppearance.native` nothing takes it.

/** `blur` is a radius in points, and `intensity` the same from 0 to 100, as a `LiveBlur` takes it. */
export function glassMaterial(tone: GlassTone) {
  const intensity = tone === 'bar' || tone === 'sheet' ? 55 : 0;
  return { background: TONE_FILLS[tone], tint: 'dark', blur: 0.3 * intensity, intensity } as const;
}

export const webSatinEdge = { ...contentEdge, borderTopColor: 'rgba(255,245,236,.12)' } as const;

/** Lit from the upper left. */
export function webSatinSurface(tone: GlassTone): ViewStyle {
  const { background, blur } = glassMaterial(tone);
  return css({
    backgroundColor: background,
    backgroundImage: 'linear-gradient(145deg, rgba(255,247,240,.08), rgba(22,16,20,.12))',
    boxShadow: 'inset 0 1px 0 rgba(255,245,236,.08)',
    backdropFilter: `blur(${blur}px)`,
  });
}

export function webSatinInput(focused: boolean): ViewStyle {
  const edge = focused ? { ...contentEdge, borderColor: C.sageDark } : webSatinEdge;
  return { ...webSatinSurface('control'), ...edge };
}

/** Styles that only a browser knows. */
function css(style: ViewStyle & { backgroundImage: string; backdropFilter: string }): ViewStyle {
  return style;
}
