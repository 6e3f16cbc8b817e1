import { readFileSync, writeFileSync } from 'node:fs';

// Writes the widths of letters, as the fonts give them, to `ui/activity/glyphWidths.ts`: run
// `npx tsx scripts/measureGlyphs.ts` after changing a font.

const range = (first: number, last = first) =>
  Array.from({ length: last - first + 1 }, (_, index) => String.fromCharCode(first + index));

const ascii = range(0x20, 0x7e);
const cyrillic = range(0x400, 0x45f);
const signs = [...'\u00a0«»×–—‘’“”„•…₽№'];

const faces = {
  lora: {
    file: 'lora/400Regular/Lora_400Regular.ttf',
    characters: [
      ...ascii,
      ...cyrillic,
      ...range(0x462, 0x463),
      ...range(0x46a, 0x46d),
      ...range(0x472, 0x475),
      ...range(0x48a, 0x4ff),
      ...signs,
    ],
  },
  manrope: {
    file: 'manrope/400Regular/Manrope_400Regular.ttf',
    characters: [...ascii, ...cyrillic, ...'ҐґҮүҺһӨө', ...signs, '→'],
  },
};

/** The width of each character as a share of the font size. */
function widthsIn(font: Buffer): (character: string) => number {
  const tables = new Map<string, number>();
  for (let index = 0; index < font.readUInt16BE(4); index++) {
    const record = 12 + index * 16;
    tables.set(font.toString('latin1', record, record + 4), font.readUInt32BE(record + 8));
  }
  const table = (name: string): number => {
    const offset = tables.get(name);
    if (offset === undefined) throw new Error(`The font has no table "${name}".`);
    return offset;
  };
  const unitsPerEm = font.readUInt16BE(table('head') + 18);
  const measured = font.readUInt16BE(table('hhea') + 34);
  const glyphOf = glyphsIn(font, table('cmap'));
  return (character) => {
    const glyph = glyphOf(character.charCodeAt(0));
    if (!glyph) throw new Error(`The font has no glyph for "${character}".`);
    // The table can list fewer widths than there are glyphs. All further glyphs have the last width.
    return font.readUInt16BE(table('hmtx') + Math.min(glyph, measured - 1) * 4) / unitsPerEm;
  };
}

/**
 * Gives the function that finds the glyph of a character. It looks in the font's table for the first 65,536 characters
 * of Unicode: a list of ranges in ascending order.
 */
function glyphsIn(font: Buffer, cmap: number): (code: number) => number {
  const starts = Array.from({ length: font.readUInt16BE(cmap + 2) }, (_, index) => {
    return cmap + font.readUInt32BE(cmap + 4 + index * 8 + 4);
  });
  const start = starts.find((offset) => font.readUInt16BE(offset) === 4);
  if (start === undefined) throw new Error('The font maps its characters in an unknown way.');
  const size = font.readUInt16BE(start + 6);
  const ends = start + 14;
  const [begins, deltas, offsets] = [ends + size + 2, ends + 2 * size + 2, ends + 3 * size + 2];
  return (code) => {
    let segment = 0;
    while (font.readUInt16BE(ends + segment) < code) segment += 2;
    const first = font.readUInt16BE(begins + segment);
    if (first > code) return 0;
    const delta = font.readUInt16BE(deltas + segment);
    const offset = font.readUInt16BE(offsets + segment);
    if (offset === 0) return (code + delta) & 0xffff;
    const glyph = font.readUInt16BE(offsets + segment + offset + (code - first) * 2);
    return glyph && (glyph + delta) & 0xffff;
  };
}

const lines = Object.entries(faces).map(([name, { file, characters }]) => {
  const widthOf = widthsIn(readFileSync(`node_modules/@expo-google-fonts/${file}`));
  const groups = new Map<number, string>();
  for (const character of characters) {
    const width = widthOf(character);
    groups.set(width, (groups.get(width) ?? '') + character);
  }
  const entries = [...groups].sort(([a], [b]) => a - b);
  return `  ${name}: [\n${entries.map((entry) => `    ${JSON.stringify(entry).replace('\u00a0', '\\u00a0')},\n`).join('')}  ],\n`;
});

writeFileSync(
  'ui/activity/glyphWidths.ts',
  `// Written by scripts/measureGlyphs.ts.

/** How wide the letters of the two regular fonts are, as a share of the font size. */
export const glyphWidths: Record<'lora' | 'manrope', readonly (readonly [width: number, letters: string])[]> = {
${lines.join('')}};
`,
);
