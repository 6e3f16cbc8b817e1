import type { PairState } from '../../domain/records/pairState';
import type { CalendarAction } from '../actions';

export function reduceDialogueCalendar(state: PairState, _action: CalendarAction): PairState {
  return state;
}
