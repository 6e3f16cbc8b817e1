/*
 * Lets a person jump to a month of the timeline or back to its top. The chosen year is the only
 * state kept here: the upper row of chips changes it, and the lower row shows the months of that
 * year. A choice is passed to the parent's callback first, then the sheet is dismissed through its
 * handle.
 */
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useToday } from '@/platform/running/useNow';
import { Button } from '@/ui/kit/Button';
import { Chip } from '@/ui/kit/Chip';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';
import { monthNameOf, type Period, timelinePeriodLabel, UNDATED, yearOf } from './timelinePeriods';

type Props = {
  /** Those that have moments, the newest first. */
  months: Period[];
  /** The period that is being read in the timeline. The sheet opens at its year. */
  reading: Period;
  onMonth: (month: Period) => void;
  onLatest: () => void;
  onClose: () => void;
};

export function PeriodSheet({ months, reading, onMonth, onLatest, onClose }: Props) {
  const today = useToday();
  // The initial value is computed once, so a later change of `reading` doesn't move the selection.
  // For `UNDATED` the year of the newest month is taken, or the current one if there are no
  // months. The year chips below keep the order of `months`, as a Set does: months of 2025, 2025
  // and 2024 give the chips 2025 and 2024.
  const [year, setYear] = useState(() => yearOf(reading === UNDATED ? (months[0] ?? today) : reading));
  const sheet = useRef<SheetCloseHandle>(null);
  return (
    <Sheet visible title="Выбрать период" closeHandle={sheet} onClose={onClose}>
      {months.length > 0 && (
        <>
          <View style={[styles.chips, styles.years]}>
            {[...new Set(months.map(yearOf))].map((one) => (
              <Chip key={one} title={one} selected={one === year} onPress={() => setYear(one)} />
            ))}
          </View>
          <View style={styles.chips}>
            {months
              .filter((month) => yearOf(month) === year)
              .map((month) => (
                <Chip
                  key={month}
                  title={monthNameOf(month)}
                  label={timelinePeriodLabel(month, today)}
                  onPress={() => {
                    onMonth(month);
                    // Dismissed through the handle, so the sheet does its own closing instead of
                    // being unmounted at once by `onClose`.
                    sheet.current?.dismiss();
                  }}
                />
              ))}
          </View>
        </>
      )}
      <Button
        title="К последним моментам"
        icon="arrow-up"
        onPress={() => {
          onLatest();
          sheet.current?.dismiss();
        }}
      />
    </Sheet>
  );
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginBottom: 14 },
  years: { paddingBottom: 14, borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: C.line },
});
