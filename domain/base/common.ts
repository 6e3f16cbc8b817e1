/**
 * The two members of a pair. The slots are fixed in the shared state: whether "me" is the user of this
 * device is told by `activePerson` alone.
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

/** A record in which each field is named, also one that may be absent: with a new field it doesn't compile any more. */
export type Every<Fields> = { [Field in keyof Required<Fields>]: Fields[Field] };

/** Of what a person types or pastes: some fifty pages. The server takes no more, and so no field does. */
export const LONGEST_TEXT = 100_000;
