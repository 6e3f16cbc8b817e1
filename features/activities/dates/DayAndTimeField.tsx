/*
 * Shows a day and a time as two buttons, each of which opens a picker of its own. The value
 * belongs to the caller: a choice goes out through `onChange` as a whole new value in which the
 * other half is kept. `picking` says which picker is open, so there is at most one.
 */
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { calendarDateLabel } from '@/domain/calendar/calendarRules';
import { Button } from '@/ui/kit/Button';
import CalendarTimePicker from '@/ui/pickers/CalendarTimePicker';
import SharedCalendar from '@/ui/pickers/SharedCalendar';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import type { DayAndTime } from './surprisePlan';

type Props = {
  value: DayAndTime;
  onChange: (value: DayAndTime) => void;
  /** The titles of the two sheets in which the day and the time are chosen. */
  dayTitle: string;
  timeTitle: string;
  disabled: boolean;
  /**
   * Used only for the label of the day, which is worded in relation to the present.
   */
  now: number;
};

export function DayAndTimeField({ value, onChange, dayTitle, timeTitle, disabled, now }: Props) {
  const [picking, setPicking] = useState<keyof DayAndTime>();
  // The calendar's sheet stays mounted and is closed through this handle. The time picker is
  // mounted only while it is in use, so `close` is enough for it.
  const calendar = useRef<SheetCloseHandle>(null);
  const close = () => setPicking(undefined);
  return (
    <View style={styles.row}>
      <Button
        title={calendarDateLabel(value.day, now)}
        icon="calendar"
        variant="secondary"
        disabled={disabled}
        onPress={() => setPicking('day')}
        style={styles.day}
      />
      <Button title={value.time} variant="secondary" disabled={disabled} onPress={() => setPicking('time')} />
      <Sheet visible={picking === 'day'} title={dayTitle} closeHandle={calendar} onClose={close}>
        <SharedCalendar
          events={[]}
          selected={value.day}
          onSelect={(day) => {
            // Only the day is replaced: with 19:30 chosen, another day keeps 19:30.
            onChange({ ...value, day });
            calendar.current?.dismiss();
          }}
        />
      </Sheet>
      {picking === 'time' && (
        <CalendarTimePicker
          title={timeTitle}
          value={value.time}
          onClose={close}
          onSelect={(time) => {
            // The picker may hand back no time. The old one then stays, and the picker closes all
            // the same.
            if (time) onChange({ ...value, time });
            close();
          }}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 10 },
  day: { flex: 1, paddingHorizontal: 12 },
});
