import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { DayStamp } from '@/domain/base/common';
import { daysInMonth } from '@/domain/calendar/calendarRules';
import { monthNames } from '@/domain/language/months';
import { useToday } from '@/platform/running/useNow';
import { LinearGradient } from '@/platform/screen/gradient';
import { C } from '@/ui/tokens';
import { type Day, dayOf, fittingDay, stampOf } from './birthdayDays';
import { WHEEL_HEIGHT, WHEEL_ROW, Wheel, type WheelHandle } from './Wheel';

/** What the wheels show before anybody has turned them. */
export const FIRST_BIRTHDAY: DayStamp = '2000-01-01';

const FIRST_YEAR = 1900;

const upTo = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => `${from + index}`);

export type BirthdayHandle = {
  /** Stops the wheels for good, also in the middle of a turn, and answers the day that they show. */
  stop: () => DayStamp;
};

type Props = {
  ref?: Ref<BirthdayHandle>;
  value?: DayStamp;
  onChange: (birthday: DayStamp) => void;
};

/** Three wheels for a date of birth. They begin at `value`. A later change of `value` doesn't turn them. */
export function OnboardingBirthday({ ref, value = FIRST_BIRTHDAY, onChange }: Props) {
  const [shown, setShown] = useState(() => fittingDay(dayOf(value)));
  const turn = (part: Partial<Day>) => {
    const next = fittingDay({ ...shown, ...part });
    setShown(next);
    onChange(stampOf(next));
  };
  const day = useRef<WheelHandle>(null);
  const month = useRef<WheelHandle>(null);
  const year = useRef<WheelHandle>(null);
  const stop = () => {
    const middle = {
      day: 1 + (day.current?.stop() ?? shown.day - 1),
      month: 1 + (month.current?.stop() ?? shown.month - 1),
      year: FIRST_YEAR + (year.current?.stop() ?? shown.year - FIRST_YEAR),
    };
    return stampOf(fittingDay(middle));
  };
  useImperativeHandle(ref, () => ({ stop }));
  const thisYear = dayOf(useToday()).year;
  return (
    <View style={styles.picker}>
      <View style={styles.band} />
      <View style={styles.wheels}>
        <View style={styles.number}>
          <Wheel
            ref={day}
            label="День"
            size={22}
            values={upTo(1, daysInMonth(shown.year, shown.month))}
            index={shown.day - 1}
            onChange={(row) => turn({ day: row + 1 })}
          />
        </View>
        <View style={styles.month}>
          <Wheel
            ref={month}
            label="Месяц"
            size={18}
            values={monthNames}
            index={shown.month - 1}
            onChange={(row) => turn({ month: row + 1 })}
          />
        </View>
        <View style={styles.number}>
          <Wheel
            ref={year}
            label="Год"
            size={22}
            values={upTo(FIRST_YEAR, thisYear)}
            index={shown.year - FIRST_YEAR}
            onChange={(row) => turn({ year: FIRST_YEAR + row })}
          />
        </View>
      </View>
      <LinearGradient colors={[C.paper, CLEAR]} style={[styles.edge, { top: 0 }]} />
      <LinearGradient colors={[CLEAR, C.paper]} style={[styles.edge, { bottom: 0 }]} />
    </View>
  );
}

/** The colour of the page, fully transparent. At the top and the bottom, the wheels fade into the page. */
const CLEAR = `${C.paper}00`;

const styles = StyleSheet.create({
  picker: { height: WHEEL_HEIGHT },
  band: {
    position: 'absolute',
    left: 0,
    right: 0,
    top: 2 * WHEEL_ROW,
    height: WHEEL_ROW,
    borderRadius: 14,
    backgroundColor: C.cardRaised,
  },
  wheels: { flexDirection: 'row', gap: 4 },
  number: { flex: 1 },
  month: { flex: 1.6 },
  edge: { position: 'absolute', left: 0, right: 0, height: 1.6 * WHEEL_ROW, pointerEvents: 'none' },
});
