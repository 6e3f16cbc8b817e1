import glyphMap from '@expo/vector-icons/build/vendor/react-native-vector-icons/glyphmaps/Feather.json';

/** Only the font file: importing the package would also run an icon component and a font loader at every start. */
export const iconFonts = {
  feather: require('@expo/vector-icons/build/vendor/react-native-vector-icons/Fonts/Feather.ttf') as number,
};

export type FontGlyphName = keyof typeof glyphMap;

export type FontGlyph = { fontFamily: keyof typeof iconFonts; character: string };

export function fontGlyph(name: string): FontGlyph | null {
  const glyphs: Record<string, number | string | undefined> = glyphMap;
  const code = glyphs[name];
  return typeof code === 'number' ? { fontFamily: 'feather', character: String.fromCodePoint(code) } : null;
}
