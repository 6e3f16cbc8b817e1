/** A neighbouring card, of which only the edge or the face shows. */
export type CardPreview = {
  title: string;
  description?: string;
  /** The title of a collection, or the name of a category: it chooses the colours. */
  category?: string;
  /** "Свидание" and "Сценарий" have colours of their own. */
  kindLabel?: string;
  /** "20 мин · 18+", and the step of a scenario as "2 / 7". No face draws these two. */
  categoryDetail?: string;
  progress?: string;
  /** In the guessing game: whether the answers were the same. */
  matched?: boolean;
};

/**
 * The way through a stack of activity cards. The screen that owns the stack makes a new one whenever the stack
 * changes, and the cards inside read it.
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
  /** "2 / 7" */
  progress?: string;
  /** A bar in segments. Without `completed`, all before `index` are done. */
  series?: { title?: string; index: number; count: number; completed?: readonly boolean[] };
  /** The card is no part of the series that follows it. */
  hideSeries?: boolean;
  /** The real titles, also of adult cards. Don't show them: a neighbour shows its preview. */
  previousTitle?: string;
  nextTitle?: string;
  previousPreview?: CardPreview;
  nextPreview?: CardPreview;
  /** The cards after the next one, three at most. */
  nextStackPreviews?: readonly (CardPreview | undefined)[];
  /** False never shows how to swipe. */
  showHint?: boolean;
  /** The collection that is browsed, and the way to another one. */
  collectionTitle?: string;
  chooseCollection?: () => void;
  collectionLocked?: boolean;
  /** Takes over from an answer that earned the bonus of the day, so that the owner of the stack can celebrate it. */
  completeSeries?: (bonus: boolean, pointEntryId: string) => void;
};
