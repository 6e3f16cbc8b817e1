import { activityResponseBandHeight, STACK_BODY_INSET, STACK_HEADER_HEIGHT } from '@/ui/activity/cardStack';

type Room = {
  windowHeight: number;
  insets: { top: number; bottom: number };
  panelHeight: number;
  contentHeight: number;
  full: boolean;
  /** The band for the answers keeps its place at the bottom, at a height that depends only on the window. */
  stable: boolean;
  articleOpen: boolean;
  /** The height that the owner of the sheet has asked for the band. */
  askedBand?: number;
};

/** How a sheet with activity cards shares its height between the cards and the band for the answers. */
export function cardRoom(room: Room) {
  const { windowHeight, insets, full, stable, askedBand } = room;
  const gap = Math.max(insets.bottom, 16);
  const steady = full && stable;
  const band = askedBand ?? activityResponseBandHeight(steady ? windowHeight : room.panelHeight, gap);
  const header = Math.max(insets.top, 8) + STACK_HEADER_HEIGHT;
  const cards = steady && !room.articleOpen ? windowHeight - header - band : room.contentHeight;
  return {
    band,
    height: Math.max(80, cards - 2 * STACK_BODY_INSET),
    responseHeight: stable ? Math.max(72, band - 62 - gap) : 210,
    answerHeight: stable ? Math.max(72, band - 8 - gap) : 264,
  };
}
