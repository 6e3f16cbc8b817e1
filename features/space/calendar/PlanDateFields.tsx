import { useRef, useState } from 'react';
import { type StyleProp, StyleSheet, useWindowDimensions, type ViewStyle } from 'react-native';
import { useToday } from '@/platform/running/useNow';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { Icon, type IconName } from '@/ui/icons/Icon';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import CalendarTimePicker from '@/ui/pickers/CalendarTimePicker';
import SharedCalendar from '@/ui/pickers/SharedCalendar';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C, CONTROL } from '@/ui/tokens';
import { dateLabel, selectedDay } from './eventForm';

type Props = {
  dateInput: string;
  time?: string;
  onDate: (dateInput: string) => void;
  onTime: (time: string | undefined) => void;
};

/** As wide as «17 сентября», the longest day and month, so that they stay on one line. */
const WIDEST_DAY = 92;
const SIDES = 16;
const ICON = 18;
const GAP = 10;

/** The day of a plan, from a calendar, and beside it the time, if it has one. */
export function PlanDateFields({ dateInput, time, onDate, onTime }: Props) {
  const today = useToday();
  const { fontScale } = useWindowDimensions();
  const [open, setOpen] = useState<'date' | 'time' | null>(null);
  const calendar = useRef<SheetCloseHandle>(null);
  const close = () => setOpen(null);
  const date = dateLabel(dateInput, today);
  return (
    <Row style={styles.row}>
      <Field
        icon="calendar"
        label={`Дата: ${date}`}
        text={date}
        onPress={() => setOpen('date')}
        style={[styles.date, { minWidth: 2 * SIDES + ICON + GAP + WIDEST_DAY * fontScale }]}
      />
      <Field
        icon="clock"
        label={`Время: ${time || 'не выбрано'}`}
        text={time || 'Время'}
        onPress={() => setOpen('time')}
      />
      <Sheet visible={open === 'date'} title="Дата" closeHandle={calendar} onClose={close}>
        <SharedCalendar
          events={[]}
          selected={selectedDay(dateInput, today)}
          onSelect={(day) => {
            onDate(day);
            calendar.current?.dismiss();
          }}
        />
      </Sheet>
      {open === 'time' && (
        <CalendarTimePicker
          optional
          value={time}
          onClose={close}
          onSelect={(chosen) => {
            onTime(chosen);
            close();
          }}
        />
      )}
    </Row>
  );
}

type FieldProps = {
  icon: IconName;
  label: string;
  text: string;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
};

function Field({ icon, label, text, onPress, style }: FieldProps) {
  return (
    <GlassPressable role="button" aria-label={label} onPress={onPress} style={[styles.field, style]}>
      <Icon name={icon} size={ICON} color={C.sageDark} />
      <Txt size={15} weight="medium" style={styles.text}>
        {text}
      </Txt>
    </GlassPressable>
  );
}

const styles = StyleSheet.create({
  // With large letters the time goes into a second row.
  row: { flexWrap: 'wrap', alignItems: 'stretch', gap: 8 },
  field: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: GAP,
    minHeight: CONTROL.height,
    paddingHorizontal: SIDES,
    paddingVertical: 8,
    borderRadius: CONTROL.radius,
    backgroundColor: C.card,
  },
  date: { flex: 1 },
  text: { flexShrink: 1 },
});
