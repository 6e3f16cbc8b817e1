import { ACTIVITY_CARD_PALETTES, activityCardInk, luminance } from '@/ui/activity/cardPalettes';
import { matchLooks } from './MatchChip';

const READABLE = 4.5;

/** A colour that ends with how opaque it is, on another. */
function mixed(top: string, ground: string): string {
  const part = (colour: string, start: number) => Number.parseInt(colour.slice(start, start + 2), 16);
  const share = part(top, 7) / 255;
  const channels = [1, 3, 5].map((start) =>
    Math.round(share * part(top, start) + (1 - share) * part(ground, start)),
  );
  return `#${channels.map((channel) => channel.toString(16).padStart(2, '0')).join('')}`;
}

test.each(['same', 'different'] as const)('that answers were %s can be read on every card', (outcome) => {
  const unreadable = Object.values(ACTIVITY_CARD_PALETTES)
    .flat()
    .filter((card) => {
      const { ink, fill } = matchLooks[outcome][activityCardInk(card).light ? 'light' : 'dark'];
      const [darker = 0, lighter = 0] = [ink, mixed(fill, card)].map(luminance).sort((a, b) => a - b);
      return (lighter + 0.05) / (darker + 0.05) < READABLE;
    });
  expect(unreadable).toEqual([]);
});
