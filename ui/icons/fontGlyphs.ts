import Feather from '@expo/vector-icons/Feather';

export const iconFonts = Feather.font;

export type FontGlyphName = keyof typeof Feather.glyphMap;

export type FontGlyph = { fontFamily: string; character: string };

/** The glyph of the icon font, or nothing when there is none of this name. */
export function fontGlyph(name: string): FontGlyph | null {
  const glyphs: Record<string, number | string | undefined> = Feather.glyphMap;
  const code = glyphs[name];
  return typeof code === 'number'
    ? { fontFamily: Feather.getFontFamily(), character: String.fromCodePoint(code) }
    : null;
}
