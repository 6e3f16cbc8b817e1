import type { MaterialCard } from '@/domain/catalogue/types';

/** What every answer control takes. None of them dispatches: the screen owns the value, checks it and sends it. */
export type ResponseProps = {
  card: MaterialCard;
  value: string;
  /** Every edit, and every choice that isn't sent at once. */
  onChange: (value: string) => void;
  /** A finished answer. Without it, a choice only becomes the value. */
  onSubmit?: (value: string) => void;
  disabled?: boolean;
  /** What the screen needs of the band for other things. */
  extraHeight?: number;
  /** Under which an unfinished drawing is kept. The card's id when left out. */
  draftKey?: string;
};
