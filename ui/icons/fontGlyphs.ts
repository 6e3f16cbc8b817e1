import Feather from '@expo/vector-icons/Feather';
import FontAwesome from '@expo/vector-icons/FontAwesome';

export const iconFonts = { ...Feather.font, ...FontAwesome.font };

export type FontGlyphName = keyof typeof Feather.glyphMap | 'bookmark-filled';

export type FontGlyph = { fontFamily: string; character: string };

/** The glyph of an icon font, or nothing when there is none of this name. */
export function fontGlyph(name: string): FontGlyph | null {
  const bookmark = name === 'bookmark-filled';
  const font = bookmark ? FontAwesome : Feather;
  const glyphs: Record<string, number | string | undefined> = font.glyphMap;
  const code = glyphs[bookmark ? 'bookmark' : name];
  return typeof code === 'number'
    ? { fontFamily: font.getFontFamily(), character: String.fromCodePoint(code) }
    : null;
}
