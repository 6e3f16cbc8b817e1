import type { ViewStyle } from 'react-native';

/** Message text, file names and the titles of cards. */
export const CHAT_TEXT_SIZE = 14;
export const CHAT_TEXT_LINE_HEIGHT = 20;
/** The padding inside bubbles and cards. */
export const CHAT_BUBBLE_INSET = 9;
/** The space below every bubble and card. */
export const CHAT_MESSAGE_GAP = 5;
/** The space between the title of a card and its body. */
export const CHAT_CONTENT_GAP = 6;

/** Fixed widths: of a photo or a drawing, of the player of a recording, and of a shared note or wish. */
export const CHAT_CONTENT_WIDTH = { media: 240, voice: 244, entry: 278 } as const;

export const dialogueColors = {
  mine: 'rgba(78,36,44,.82)',
  partner: 'rgba(39,30,35,.88)',
  /** Quotes and question strips within a bubble. */
  mineQuote: '#512D35',
  partnerQuote: '#2C2328',
  system: 'rgba(39,30,35,.88)',
  /** Subtitles, icons and chevrons of system cards. */
  systemSecondary: '#D2B0A4',
  systemBorder: 'rgba(240,232,222,.055)',
} as const;

/** The style that all cards of the application's own messages begin with. */
export const dialogueSystemSurface = {
  alignSelf: 'stretch',
  backgroundColor: dialogueColors.system,
  borderColor: dialogueColors.systemBorder,
} as const satisfies ViewStyle;

export const eventCardSurface = {
  ...dialogueSystemSurface,
  padding: CHAT_BUBBLE_INSET,
  marginBottom: CHAT_MESSAGE_GAP,
} as const satisfies ViewStyle;
