/**
 * The two members of a pair. Each of them is "me" or "partner" on both phones and on the server alike. So "me" isn't
 * always the user of this device: `activePerson` tells who that is.
 */
export type Person = 'me' | 'partner';

/** A local calendar day: four-digit year, month and day joined by hyphens. Sorts as text. */
export type DayStamp = string;

/** A private record may be read by its owner only. Records without a visibility are shared. */
export type Visibility = 'shared' | 'private';

/** One text a stroke: colour, "|", SVG path data in a space of 320 by 300. Later strokes paint over earlier ones. */
export type Drawing = string[];

/** What a web page says about itself, shown as a card under its link. */
export type LinkPreview = {
  /** The normalised address that was asked for. */
  url: string;
  /** The host name when the page has no title. */
  title: string;
  description?: string;
  imageUri?: string;
  preview: 'ready' | 'unavailable';
};

/**
 * The same record, but optional fields have to be written out too, if only as `undefined`. So the compiler finds the
 * places that forget a new field.
 */
export type Every<Fields> = { [Field in keyof Required<Fields>]: Fields[Field] };

/** The most characters that a person can type or paste into a field, some fifty pages. The server refuses more. */
export const LONGEST_TEXT = 100_000;
