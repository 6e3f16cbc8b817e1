import { keepTogether } from '@/domain/language/lineBreaks';
import { extractLinkURLs } from '@/domain/links/linkPreview';
import { STACK_FOOTER_HEIGHT } from './cardStack';
import { glyphWidths } from './glyphWidths';

type Face = keyof typeof glyphWidths;

const SMALLEST_TITLE = 18;
/** The smallest size of the title on a card whose text would otherwise have to scroll. */
const CLOSE_TITLE = 15;

export type StackTextMetrics = {
  /** The size of the title. */
  font: number;
  copyWidth: number;
  copyHeight: number;
  /** The text is too long for the card at any size: it has to scroll. */
  overflow: boolean;
};

/**
 * Chooses the size of a card's title so that all its text fits. `meta` are the lines above the body. It measures by the
 * table of glyph widths and draws nothing.
 */
export function stackTextMetrics(
  width: number,
  height: number,
  title: string,
  body = '',
  meta = '',
  footer = STACK_FOOTER_HEIGHT,
  smallest = SMALLEST_TITLE,
): StackTextMetrics {
  const copyWidth = Math.max(100, width - 44);
  const copyHeight = Math.max(70, height - footer - 48);
  const lines = (text: string, face: Face, size: number) => countLines(text, face, size, copyWidth - 2);

  const links = extractLinkURLs([title, body].filter(Boolean).join('\n')).length;
  const bodyHeight = body ? lines(body, 'manrope', 14) * 21 + (title ? 12 : 0) : 0;
  const metaHeight = meta ? lines(meta, 'manrope', 11) * 17 + 12 : 0;
  const linksHeight = links > 0 ? 44 * links + 12 : 0;
  const contentHeight = (font: number) => {
    const titleHeight = title ? lines(title, 'lora', font) * Math.round(1.2 * font) : 0;
    return titleHeight + bodyHeight + metaHeight + linksHeight + 2;
  };

  let font = Math.min(32, Math.max(23, 0.108 * width));
  while (font > smallest && contentHeight(font) > copyHeight) font -= 1;
  return { font, copyWidth, copyHeight, overflow: contentHeight(font) > copyHeight };
}

/** Like `stackTextMetrics`, but the title may be as small as `CLOSE_TITLE` if the text then needn't scroll. */
export function closeTextMetrics(...face: Parameters<typeof stackTextMetrics>): StackTextMetrics {
  const usual = stackTextMetrics(...face);
  if (!usual.overflow) return usual;
  const [width, height, title, body, meta, footer] = face;
  const close = stackTextMetrics(width, height, title, body, meta, footer, CLOSE_TITLE);
  return close.overflow ? usual : close;
}

/**
 * Lowers the size `font` until no word of the title has to be broken, nor any words that `keepTogether` joins. A word
 * that wouldn't fit at the smallest size either, such as an address, is broken.
 */
export function wholeWordFont(title: string, font: number, copyWidth: number): number {
  let size = font;
  for (const word of keepTogether(title).split(/[ \n]+|-(?!\u2060)/u)) {
    const fitting = Math.floor(copyWidth / lineWidth(word, 'lora'));
    if (fitting >= SMALLEST_TITLE) size = Math.min(size, fitting);
  }
  return size;
}

/** The width of a line as a multiple of the font size. */
export const lineWidth = (line: string, face: Face): number =>
  [...line].reduce((sum, letter) => sum + letterWidth(letter, face), 0);

const JOINER = '\u2060';
const letterWidth = (letter: string, face: Face) => (letter === JOINER ? 0 : (widths[face].get(letter) ?? 1));

const widths: Record<Face, ReadonlyMap<string, number>> = {
  lora: byLetter('lora'),
  manrope: byLetter('manrope'),
};

function byLetter(face: Face): ReadonlyMap<string, number> {
  return new Map(
    glyphWidths[face].flatMap(([width, letters]) => [...letters].map((letter) => [letter, width])),
  );
}

/** How many lines a text takes at this font size, when a line may be as wide as `limit`. */
export function countLines(text: string, face: Face, size: number, limit: number): number {
  const widthOf = (letter: string) => letterWidth(letter, face) * size;
  const space = widthOf(' ');
  let lines = 0;
  for (const paragraph of keepTogether(text).split('\n')) {
    lines += 1;
    let width = 0;
    for (const word of paragraph.split(' ').filter(Boolean)) {
      const letters = [...word].map(widthOf);
      const wordWidth = letters.reduce((sum, letter) => sum + letter, 0);
      if (width > 0 && width + space + wordWidth > limit) {
        lines += 1;
        width = 0;
      }
      if (wordWidth <= limit) {
        width += (width > 0 ? space : 0) + wordWidth;
        continue;
      }
      for (const letter of letters) {
        if (width + letter > limit) {
          lines += 1;
          width = 0;
        }
        width += letter;
      }
    }
  }
  return lines;
}
