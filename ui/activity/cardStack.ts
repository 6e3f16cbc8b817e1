import { ACTIVITY_WIDTH } from '@/ui/tokens';

// Where everything stands on a screen with a stack of cards, from the top: the header, a row with the category and
// the step, a strip in which the cards behind peek out, the front card, and the band with the answer.

export const STACK_HEADER_HEIGHT = 62;
export const STACK_META_HEIGHT = 38;
export const STACK_PEEK_SPACE = 52;
export const STACK_FOOTER_HEIGHT = 44;
/** The space above and below the card, within the content of the sheet. */
export const STACK_BODY_INSET = 9;
export const STACK_RADIUS = 25;

/** The height of a card as a multiple of its width, where the screen is high enough. */
const PROPORTION = 1.16;
const LOWEST_STACK = 220;
const LOWEST_CARD = 130;
/** The space between the stack and the band with the answer. */
const GAP = 18;

export type ActivityStackFrame = {
  /** The height of the stack, which lies between the header and the band. */
  height: number;
  cardWidth: number;
  cardHeight: number;
  bandHeight: number;
  metaHeight: number;
  peekSpace: number;
};

/** The height of the band in which answers are given, on a screen of this height. */
export function activityResponseBandHeight(height: number, bottomInset = 0): number {
  const share = Math.max(Math.min(216, 0.38 * height), 0.29 * height);
  return Math.min(240, share) + Math.max(bottomInset, 16) - 16;
}

/** The size of the front card. On a low screen it gets lower but not narrower. */
export function stackCardSize(width: number, frame: ActivityStackFrame): { width: number; height: number } {
  return { width: Math.max(frame.cardWidth, widestCard(width)), height: frame.cardHeight };
}

const widestCard = (width: number) => 0.8 * Math.min(width, ACTIVITY_WIDTH);

/** Lays out a stack of cards above a band for the answer. By default, the band's height depends on the screen's. */
export function activityStackFrame(
  width: number,
  height: number,
  topInset = 0,
  bottomInset = 0,
  bandHeight?: number,
): ActivityStackFrame {
  const room = height - Math.max(topInset, 8) - STACK_HEADER_HEIGHT - GAP;
  const band =
    bandHeight === undefined
      ? activityResponseBandHeight(height, bottomInset)
      : Math.min(Math.max(120, bandHeight), Math.max(120, room - LOWEST_STACK));
  const stackHeight = Math.max(LOWEST_STACK, room - band);
  const highest = Math.max(LOWEST_CARD, stackHeight - STACK_META_HEIGHT - STACK_PEEK_SPACE);
  const cardWidth = Math.min(widestCard(width), highest / PROPORTION);
  return {
    height: stackHeight,
    cardWidth,
    cardHeight: PROPORTION * cardWidth,
    bandHeight: band,
    metaHeight: STACK_META_HEIGHT,
    peekSpace: STACK_PEEK_SPACE,
  };
}

/** How far the field for an answer grows with its text: five lines, or three on a low screen. */
export const highestField = (screenHeight: number) => (screenHeight < 600 ? 88 : 128);

/** The space between the keyboard and the field above it, and the space above the field. */
const AROUND_FIELD = 8 + 12;

/** The highest keyboard above which a field of height `field` still fits without covering the front card. */
export const roomForKeyboard = (
  { height, metaHeight, peekSpace, cardHeight, bandHeight }: ActivityStackFrame,
  field: number,
) =>
  height - metaHeight - peekSpace - cardHeight + GAP + bandHeight - STACK_BODY_INSET - AROUND_FIELD - field;
