import type { ColorValue, ViewStyle } from 'react-native';
import { systemFace } from '@/platform/screen/systemFace';
import { C } from '@/ui/tokens';

/**
 * What a surface is made of: "card" and "bubble" are flat translucent fills that belong to the content, the others
 * are glass that floats above it.
 */
export type GlassTone = 'bar' | 'lens' | 'card' | 'control' | 'accent' | 'bubble' | 'sheet';

/** The fill of each tone. On glass, "bar" and "sheet" also blur what lies behind them. */
export const TONE_FILLS: Record<GlassTone, string> = {
  card: 'rgba(39,30,35,.88)',
  bubble: 'rgba(78,36,44,.82)',
  bar: 'rgba(37,31,38,.66)',
  sheet: 'rgba(37,31,38,.66)',
  lens: 'rgba(255,255,255,.12)',
  control: '#332D34',
  accent: C.action,
};

/** The edge of flat surfaces. */
export const contentEdge = { borderWidth: 1, borderColor: 'rgba(240,232,222,.055)' } as const;

export const glassEdge = {
  borderWidth: 0,
  borderTopWidth: 0,
  borderRightWidth: 0,
  borderBottomWidth: 0,
  borderLeftWidth: 0,
} as const;

/** Labels on glass controls use `controlText`, in the system font. Nothing reads the other two fields. */
export const glassAppearance = {
  native: true,
  decorations: false,
  controlText: { fontFamily: systemFace, fontWeight: '500' },
} as const;

/** The fill of a flat tone, tinted by `colour` unless that is one of the theme's surfaces. Undefined for glass. */
export function flatFill(tone: GlassTone, colour?: unknown): string | undefined {
  return tone === 'card' || tone === 'bubble' ? (tintFor(colour) ?? TONE_FILLS[tone]) : undefined;
}

export function toneOf(background?: unknown): GlassTone {
  if (background === C.action || background === C.orange) return 'accent';
  return background === C.orangeLight ? 'bubble' : 'card';
}

const UNTINTED: ReadonlySet<unknown> = new Set([
  C.card,
  C.cardRaised,
  C.paper,
  C.action,
  C.orange,
  C.orangeLight,
]);

/** Makes a colour translucent, and a light one only a little. Undefined for the colours of the theme's own surfaces. */
export function tintFor(colour: unknown): string | undefined {
  if (typeof colour !== 'string') return undefined;
  if (colour.startsWith('rgba(')) return colour;
  if (UNTINTED.has(colour) || !/^#[\da-f]{6}$/i.test(colour)) return undefined;
  const channels = [1, 3, 5].map((start) => Number.parseInt(colour.slice(start, start + 2), 16));
  const light = channels.reduce((sum, channel) => sum + channel, 0) / 3 > 145;
  return `rgba(${channels},${light ? 0.92 : 0.4})`;
}

/** The border of a flat surface: a thin line, which takes `borderColor` only if that isn't the usual `C.line`. */
export function flatEdge(borderColor?: ColorValue) {
  const own = typeof borderColor === 'string' && borderColor !== C.line;
  const colour = own ? borderColor : contentEdge.borderColor;
  return {
    borderWidth: contentEdge.borderWidth,
    borderColor: colour,
    borderTopColor: colour,
    borderBottomColor: colour,
    shadowOpacity: 0,
    elevation: 0,
    overflow: 'hidden',
  } as const;
}

export function cornersOf(style: ViewStyle | undefined) {
  return {
    borderRadius: style?.borderRadius,
    borderTopLeftRadius: style?.borderTopLeftRadius,
    borderTopRightRadius: style?.borderTopRightRadius,
    borderBottomLeftRadius: style?.borderBottomLeftRadius,
    borderBottomRightRadius: style?.borderBottomRightRadius,
  };
}
