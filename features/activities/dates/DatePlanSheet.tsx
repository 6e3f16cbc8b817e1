import type { SharedEvent } from '@/domain/records/calendar';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { planningEdit } from '@/features/space/calendar/eventForm';
import { SharedEventEditor } from '@/features/space/calendar/SharedEventEditor';
import { useApp } from '@/store/storeContext';

type Props = { planned: SharedEvent; onClose: () => void };

/** Puts a date into the pair's calendar. */
export function DatePlanSheet({ planned, onClose }: Props) {
  const { dispatch, toast } = useApp();
  const save = (event: SharedEvent) => {
    dispatch({ type: 'EVENT_SAVE', event, edit: planningEdit });
    onClose();
    toast('Свидание запланировано.');
  };
  return (
    <ActivitySheet standard visible full title="Запланировать" onClose={onClose}>
      <SharedEventEditor initial={planned} fixedActivity onSave={save} />
    </ActivitySheet>
  );
}
