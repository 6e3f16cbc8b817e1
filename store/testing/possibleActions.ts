import type { RetiredAction, StoreAction } from '@/store/actions';
import { dialogueActions, moodActions } from './actions/dialogue';
import { gameActions } from './actions/games';
import { pairActions } from './actions/pair';
import { calendarActions, momentActions, noteActions, wishActions } from './actions/space';
import { activityActions, sessionActions } from './actions/together';
import { type Chances, type Makers, makeAction } from './chances';

export type LiveType = Exclude<StoreAction['type'], RetiredAction['type']>;

const kinds = [
  pairActions,
  dialogueActions,
  moodActions,
  noteActions,
  wishActions,
  momentActions,
  calendarActions,
  sessionActions,
  activityActions,
  gameActions,
];
const makers: Makers<LiveType> = {
  ...pairActions,
  ...dialogueActions,
  ...moodActions,
  ...noteActions,
  ...wishActions,
  ...momentActions,
  ...calendarActions,
  ...sessionActions,
  ...activityActions,
  ...gameActions,
};

/** Every type of action, grouped by subject: most only change something after others of their group. */
export const actionKinds = kinds.map((kind) => Object.keys(kind) as LiveType[]);

/** An action that a phone with this state could send. Nothing when there is nothing that the type could change. */
export const possibleAction = (type: LiveType, chances: Chances): StoreAction | undefined =>
  makeAction(makers, type, chances);
