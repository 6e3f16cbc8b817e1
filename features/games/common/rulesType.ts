import { countLines } from '@/ui/activity/cardText';
import { ACTIVITY_WIDTH } from '@/ui/tokens';

/** How the rules of a game are set: the size of the letters, and the gaps between paragraphs and between items. */
export type RulesType = { size: number; gap: number; itemGap: number };

export const usualType: RulesType = { size: 16, gap: 16, itemGap: 8 };
const closer: RulesType[] = [15, 14].map((size) => ({ size, gap: 10, itemGap: 4 }));

const SIDES = 32;
const BULLET = 18;
/** The height of the title and of the line with the minutes. */
const HEAD = 62;
/** The height of the header above the page and of the two buttons below it. */
const AROUND = 243;

export type RulesRoom = { width: number; height: number; fontScale: number };

/** The largest type with which a page of rules needn't scroll, if there is one. */
export const fittingType = (paragraphs: readonly string[], room: RulesRoom): RulesType | undefined =>
  [usualType, ...closer].find((type) => heightOf(paragraphs, type, room) <= room.height - AROUND);

function heightOf(paragraphs: readonly string[], { size, gap, itemGap }: RulesType, room: RulesRoom): number {
  const letters = size * room.fontScale;
  const width = Math.min(room.width, ACTIVITY_WIDTH) - 2 * SIDES;
  const heights = paragraphs.map((paragraph) => {
    const lines = paragraph.split('\n');
    const rows = lines.map((line) =>
      countLines(line.replace('• ', ''), 'manrope', letters, line.startsWith('•') ? width - BULLET : width),
    );
    return gap + sum(rows) * 1.45 * letters + (lines.length - 1) * itemGap;
  });
  return HEAD * room.fontScale + sum(heights);
}

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);
