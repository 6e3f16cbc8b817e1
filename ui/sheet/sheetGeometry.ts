import { ACTIVITY_WIDTH, READING_WIDTH } from '@/ui/tokens';

type Insets = { top: number; right: number; bottom: number; left: number };

type Room = {
  full: boolean;
  /** For a full screen: it stays as narrow as an upright phone, however wide the window is. */
  portrait: boolean;
  window: { width: number; height: number };
  insets: Insets;
};

const BOTTOM_SHEET_WIDTH = 560;
/** The side margins of the title, the texts and the buttons. They are the same, so that all of these line up. */
const BOTTOM_SHEET_SIDES = 24;
const FREE_ABOVE = 28;

export type SheetGeometry = {
  width: number;
  maxHeight: number;
  headerTop: number;
  /** The side margins of the header, and those of the content and the band. */
  headerSides: number;
  contentSides: number;
  /** The space below scrolling content that has no band, and the space below the controls of the band. */
  contentBottom: number;
  bandBottom: number;
};

export function sheetGeometry({ full, portrait, window, insets }: Room): SheetGeometry {
  const bandBottom = Math.max(insets.bottom, 16);
  if (!full) {
    return {
      width: Math.min(window.width, BOTTOM_SHEET_WIDTH),
      maxHeight: window.height - Math.max(insets.top, FREE_ABOVE),
      headerTop: 0,
      headerSides: BOTTOM_SHEET_SIDES,
      contentSides: BOTTOM_SHEET_SIDES,
      contentBottom: Math.max(insets.bottom, 18),
      bandBottom,
    };
  }
  const beside = Math.max(insets.left, insets.right) + 16;
  const gutter = portrait ? 0 : Math.max(18, beside, (window.width - READING_WIDTH) / 2);
  return {
    width: portrait ? Math.min(window.width, ACTIVITY_WIDTH) : window.width,
    maxHeight: window.height,
    headerTop: Math.max(insets.top, 8),
    headerSides: Math.max(16, gutter),
    contentSides: Math.max(18, gutter),
    contentBottom: Math.max(insets.bottom, 20) + 16,
    bandBottom,
  };
}
