import { type StyleProp, StyleSheet, type TextStyle } from 'react-native';

/** The phone's setting for the size of text. The address gives it, as in `/?font=1.3#buttons`. */
export const fontScale = Number(new URLSearchParams(location.search).get('font')) || 1;

type Scaled = {
  style?: StyleProp<TextStyle>;
  allowFontScaling?: boolean;
  maxFontSizeMultiplier?: number | null;
};

/** The style with the sizes that a phone would draw at this `fontScale`. */
export function scaledStyle({ style, allowFontScaling = true, maxFontSizeMultiplier }: Scaled) {
  const scale = Math.min(fontScale, maxFontSizeMultiplier || Number.POSITIVE_INFINITY);
  if (!allowFontScaling || scale === 1) return style;
  const { fontSize, lineHeight } = StyleSheet.flatten(style) ?? {};
  return [
    style,
    fontSize !== undefined && { fontSize: fontSize * scale },
    lineHeight !== undefined && { lineHeight: lineHeight * scale },
  ];
}
