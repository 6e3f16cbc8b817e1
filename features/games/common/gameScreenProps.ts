import type { DayStamp } from '@/domain/base/common';
import type { CardNavigation } from '@/ui/activity/cardNavigation';

/** What a game or an activity is opened with: by itself, or as one card of the activity browser. */
export type GameScreenProps = {
  id: string;
  /** The session to go on with. */
  sessionId?: string;
  /** The card of that session to show first. */
  stepId?: string;
  /** If the game is opened as the task of a day: that day. */
  taskDay?: DayStamp;
  onClose: () => void;
  /** The navigation of the activity browser, if the game is one of its cards. */
  browsing?: CardNavigation;
  /** Whether the person sees this screen now. The browser keeps other cards mounted but hidden. */
  active?: boolean;
  onPlayingChange?: (playing: boolean) => void;
  categoryTitle?: string;
  /** The collection that the card was found in. */
  contextCollectionId?: string;
};
