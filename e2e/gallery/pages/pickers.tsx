/*
 * Shows the shared calendar with one weekly event, and a time picker that opens from a button. The
 * chosen day and time live here and go back into the pickers as props. The time may be undefined,
 * which the heading shows as 'нет'.
 */
import { useState } from 'react';
import { dayStamp } from '@/domain/base/localTime';
import { Exhibit, Showcase } from '@/e2e/gallery/Showcase';
import { Button } from '@/ui/kit/Button';
import CalendarTimePicker from '@/ui/pickers/CalendarTimePicker';
import SharedCalendar from '@/ui/pickers/SharedCalendar';

/**
 * Repeats weekly from 5 January 2024, a Friday.
 */
const event = { id: 'e', title: 'Кино', date: '', isoDate: '2024-01-05', recurrence: 'weekly' as const };

export default function Pickers() {
  const [day, setDay] = useState(dayStamp());
  const [time, setTime] = useState<string | undefined>('19:30');
  // The picker is mounted only while this is true, so every opening starts afresh from the current
  // time.
  const [open, setOpen] = useState(false);
  return (
    <Showcase>
      <SharedCalendar events={[event]} selected={day} onSelect={setDay} />
      <Exhibit name={`время: ${time ?? 'нет'}`}>
        <Button title="Выбрать время" variant="secondary" onPress={() => setOpen(true)} />
      </Exhibit>
      {open && (
        <CalendarTimePicker
          optional
          value={time}
          onClose={() => setOpen(false)}
          onSelect={(chosen) => {
            // The picker is optional, so chosen can be undefined, and that clears the time.
            setTime(chosen);
            setOpen(false);
          }}
        />
      )}
    </Showcase>
  );
}
