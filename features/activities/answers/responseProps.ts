import type { MaterialCard } from '@/domain/catalogue/types';

/** What every answer control takes. None of them dispatches: the screen owns the value, checks it and sends it. */
export type ResponseProps = {
  card: MaterialCard;
  value: string;
  /** Called at every edit, and at every choice that isn't sent at once. */
  onChange: (value: string) => void;
  /** Called with a finished answer. If it is left out, a choice calls `onChange` instead. */
  onSubmit?: (value: string) => void;
  disabled?: boolean;
  /** How much of the height under the card the screen needs for other things. */
  extraHeight?: number;
  /** The key under which an unfinished drawing is kept. If it is left out, the card's id is used. */
  draftKey?: string;
};
