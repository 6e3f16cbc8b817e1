/** What shows of a neighbouring card: its edge behind the front card, and its text once the front card moves aside. */
export type CardPreview = {
  title: string;
  description?: string;
  /** The title of a collection, or the name of a category: it chooses the colours. */
  category?: string;
  /** "Свидание" and "Сценарий" have colours of their own. */
  kindLabel?: string;
  /** Such as "20 мин · 18+". Neither this nor `progress`, the step of a scenario as "2 / 7", is drawn at present. */
  categoryDetail?: string;
  progress?: string;
  /** In the guessing game: whether the answers were the same. */
  matched?: boolean;
};

/**
 * What a card in a stack needs to know of its place there and of the cards beside it. The screen that owns the stack
 * makes a new `CardNavigation` whenever the stack changes.
 */
export type CardNavigation = {
  previous?: () => void;
  next?: () => void;
  canPrevious?: boolean;
  canNext?: boolean;
  /** The place of the shown card, from 0. −1 is the introduction of a collection. */
  stackPosition?: number;
  previousCount?: number;
  nextCount?: number;
  /** The number of the current step and of all steps, as "2 / 7". */
  progress?: string;
  /** A bar in segments. Without `completed`, all before `index` are done. */
  series?: { title?: string; index: number; count: number; completed?: readonly boolean[] };
  /** Hides the bar of the series. For the introduction, which is no part of the series that follows it. */
  hideSeries?: boolean;
  /** Nothing reads these two: the real titles, also of adult cards. Screens show the previews below instead. */
  previousTitle?: string;
  nextTitle?: string;
  previousPreview?: CardPreview;
  nextPreview?: CardPreview;
  /** The cards after the next one, three at most. */
  nextStackPreviews?: readonly (CardPreview | undefined)[];
  /** False hides the hint that tells how to swipe. */
  showHint?: boolean;
  collectionTitle?: string;
  chooseCollection?: () => void;
  collectionLocked?: boolean;
  /** A card calls this with `true` when its answer has earned the bonus of the day. The screen then celebrates it. */
  completeSeries?: (bonus: boolean, pointEntryId: string) => void;
};
