/*
 * Opens the event editor with a date already filled in and saves the result as a calendar event.
 * The sheet closes right after the dispatch, without waiting for the server, and the notice of
 * success is left to `useSentNotice`.
 */
import type { SharedEvent } from '@/domain/records/calendar';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { planningEdit } from '@/features/space/calendar/eventForm';
import { SharedEventEditor } from '@/features/space/calendar/SharedEventEditor';
import { useApp } from '@/store/storeContext';
import { doing } from '@/ui/sync/fate';
import { useSentNotice } from '@/ui/sync/useSentNotice';

type Props = { planned: SharedEvent; onClose: () => void };

/** Puts a date into the pair's calendar. */
export function DatePlanSheet({ planned, onClose }: Props) {
  const { dispatch } = useApp();
  const tellSent = useSentNotice();
  const save = (event: SharedEvent) => {
    dispatch({ type: 'EVENT_SAVE', event, edit: planningEdit });
    onClose();
    // Matches by the event's id, so that another event saved at the same time isn't taken for this
    // one.
    const planning = doing((action) => action.type === 'EVENT_SAVE' && action.event.id === event.id);
    tellSent(planning, 'Свидание запланировано.');
  };
  return (
    <ActivitySheet standard title="Запланировать" onClose={onClose}>
      <SharedEventEditor initial={planned} fixedActivity onSave={save} />
    </ActivitySheet>
  );
}
