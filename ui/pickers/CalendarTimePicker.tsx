import { useRef } from 'react';
import { StyleSheet } from 'react-native';
import { twoDigits } from '@/domain/base/numbers';
import { validTime } from '@/domain/calendar/calendarRules';
import { Button } from '@/ui/kit/Button';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { GROWTH } from '@/ui/tokens';
import { TimeWheel } from './TimeWheel';

type Props = {
  /** Such as "09:30". */
  value?: string;
  title?: string;
  /** Whether the person may also choose «Без времени». */
  optional?: boolean;
  onClose: () => void;
  onSelect: (time: string | undefined) => void;
};

/** Asks for a time of day. Once its sheet has closed, it calls `onSelect` or `onClose`: its owner then unmounts it. */
export default function CalendarTimePicker({
  value = '',
  title = 'Время',
  optional,
  onClose,
  onSelect,
}: Props) {
  const [hour = 0, minute = 0] = (validTime(value) ? value : '10:00').split(':').map(Number);
  const chosen = useRef({ hour, minute });
  const answer = useRef<{ time: string | undefined } | null>(null);
  const sheet = useRef<SheetCloseHandle>(null);
  const finish = (time: string | undefined) => {
    if (!answer.current) answer.current = { time };
    sheet.current?.dismiss();
  };
  return (
    <Sheet
      visible
      scroll={false}
      title={title}
      closeHandle={sheet}
      onClose={() => (answer.current ? onSelect(answer.current.time) : onClose())}
    >
      <Row style={styles.wheels}>
        <TimeWheel
          count={24}
          initial={hour}
          label="Часы"
          onChange={(next) => {
            chosen.current.hour = next;
          }}
        />
        <Txt size={25} maxFontSizeMultiplier={GROWTH.panel} style={styles.colon}>
          :
        </Txt>
        <TimeWheel
          count={60}
          initial={minute}
          label="Минуты"
          onChange={(next) => {
            chosen.current.minute = next;
          }}
        />
      </Row>
      <Button
        title="Готово"
        onPress={() => finish(`${twoDigits(chosen.current.hour)}:${twoDigits(chosen.current.minute)}`)}
      />
      {optional && (
        <Button variant="ghost" title="Без времени" style={styles.none} onPress={() => finish(undefined)} />
      )}
    </Sheet>
  );
}

const styles = StyleSheet.create({
  wheels: { gap: 8, marginBottom: 16 },
  colon: { marginTop: 20 },
  none: { marginTop: 6 },
});
