import type { TextStyle } from 'react-native';

/**
 * The colours of the one dark theme. Take colours from here and never write them out: `glassTones.ts` chooses the look
 * of a surface by comparing its colour with these.
 */
export const C = {
  /** Screen backgrounds, and the opaque base under glass. */
  paper: '#171516',
  /** Cards, and options as long as they aren't chosen. */
  card: '#211B1E',
  /** Raised surfaces: notices, secondary buttons. */
  cardRaised: '#2B2024',
  /** Main text and icons. */
  ink: '#F0E8DE',
  /** Secondary text, hints, inactive icons. */
  muted: '#B9A6A6',
  /** Hairlines, borders and tracks. */
  line: '#493239',
  /** Alerts, and the marker of the current day. */
  orange: '#FF3C35',
  /** The same for small text, such as the line that says what went wrong: `orange` is too dark to read there. */
  ember: '#FF8077',
  /** Chosen chips and options. */
  orangeLight: '#412329',
  /** Places where a photo or an avatar will be. */
  sage: '#2D2B27',
  /** Accent text: actions in notices, section titles, small captions. */
  sageDark: '#D2B0A4',
  lilac: '#30232F',
  /** Progress and recording. */
  purple: '#D5AECA',
  /** The colour that a new note or list is stored with. */
  yellow: '#403022',
  blue: '#233039',
  /** Text and icons on `action`. */
  white: '#FFF8F2',
  /** Locks and small highlights. */
  gold: '#E6BC87',
  /** Chosen calendar days, switch thumbs, check marks on dark fills. */
  cream: '#E9DDD0',
  /** Destructive menu entries and error lines. */
  red: '#FF3C35',
  /** Primary buttons, switch tracks, send buttons. */
  action: '#D1322E',
  /** Success icons and confirmed marks. */
  success: '#BBCBA7',
} as const;

/** The font faces, by the names under which the root registers them. */
export const F = {
  regular: 'Manrope_400Regular',
  medium: 'Manrope_500Medium',
  semi: 'Manrope_600SemiBold',
  bold: 'Manrope_700Bold',
  serif: 'Lora_500Medium',
  italic: 'Lora_500Medium_Italic',
} as const;

export const space = 22;

/** Full-size buttons and text fields. */
export const CONTROL = { height: 52, radius: 26, lineHeight: 20, paddingVertical: 14 } as const;

/**
 * By what factor letters may grow with the phone's font setting, depending on the room around them. Running text has
 * no such limit.
 */
export const GROWTH = {
  bar: 1.15,
  /** On a tile or a badge. */
  tile: 1.25,
  /** Beside buttons and other controls, which larger letters would push out of their places. */
  panel: 1.3,
  /** Text that is large already, or may break into several lines. */
  heading: 1.5,
} as const;

/** The widest column of the tab pages. */
export const CONTENT_WIDTH = 1120;
/** The widest column of running text: the dialogue, full-screen sheets. */
export const READING_WIDTH = 800;
/** The greatest width of a screen with activity cards. */
export const ACTIVITY_WIDTH = 480;

export function text(size = 14, colour: string = C.ink, weight: keyof typeof F = 'regular') {
  return { fontFamily: F[weight], fontSize: size, color: colour } satisfies TextStyle;
}

/** The margin on either side of a tab page in a window of this width. */
export function pageGutter(width: number): number {
  return Math.max(16, (width - CONTENT_WIDTH) / 2);
}

/**
 * Columns of the games grid, always 2 to 4. There are more than 2 only if each tile gets a width of 220. The gap
 * between tiles is 12.
 */
export function gameColumns(width: number, fontScale = 1): number {
  const usable = Math.min(width, CONTENT_WIDTH) - 32;
  const columns = Math.floor((usable + 12) / (220 * Math.max(1, fontScale) + 12));
  return Math.min(4, Math.max(2, columns));
}

/** Whether the window is that of a phone held sideways, and too low for the screens that are made for portrait. */
export function needsPortrait(width: number, height: number): boolean {
  return width > height && height < 600;
}
