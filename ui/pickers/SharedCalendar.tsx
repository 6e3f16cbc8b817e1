import { useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { DayStamp } from '@/domain/base/common';
import { addDays, formatLocal, noonOfDay } from '@/domain/base/localTime';
import { occursOn, validDate } from '@/domain/calendar/calendarRules';
import type { SharedEvent } from '@/domain/records/calendar';
import { calendarDays } from '@/domain/space/memories';
import { useToday } from '@/platform/running/useNow';
import { announce } from '@/platform/screen/announce';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import type { IconName } from '@/ui/icons/Icon';
import { Card } from '@/ui/kit/Card';
import { CircleButton } from '@/ui/kit/CircleButton';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';

type Props = {
  /** Days with entries get a dot. */
  events: readonly SharedEvent[];
  selected?: DayStamp;
  onSelect: (day: DayStamp) => void;
  onMonthChange?: () => void;
};

const weekdays = ['ПН', 'ВТ', 'СР', 'ЧТ', 'ПТ', 'СБ', 'ВС'];

const monthOf = (day: DayStamp) => day.slice(0, 'YYYY-MM'.length);

const titleOf = (month: string) =>
  formatLocal(noonOfDay(`${month}-01`), { month: 'long', year: 'numeric' }).replace(/\sг\./, '');

/** Shows one month at a time, for choosing a day. */
export default function SharedCalendar({ events, selected, onSelect, onMonthChange }: Props) {
  const today = useToday();
  const chosen = selected && validDate(selected) ? selected : null;
  const [month, setMonth] = useState(() => monthOf(chosen ?? today));
  const [followed, setFollowed] = useState(chosen);
  if (chosen !== followed) {
    setFollowed(chosen);
    if (chosen) setMonth(monthOf(chosen));
  }

  const first = `${month}-01`;
  const step = (days: number) => {
    const next = monthOf(addDays(first, days));
    setMonth(next);
    announce(titleOf(next));
    onMonthChange?.();
  };
  const monthName = formatLocal(noonOfDay(first), { month: 'long' });
  const days = useMemo(
    () =>
      calendarDays(month).map((day) => ({
        day,
        busy: day !== null && events.some((event) => occursOn(event, day)),
      })),
    [month, events],
  );

  return (
    <Card style={styles.card}>
      <Row style={styles.header}>
        <Txt
          role="heading"
          size={23}
          weight="serif"
          maxFontSizeMultiplier={GROWTH.panel}
          style={styles.title}
        >
          {titleOf(month)}
        </Txt>
        <Row style={styles.arrows}>
          <Arrow icon="chevron-left" label="Предыдущий месяц" onPress={() => step(-1)} />
          <Arrow icon="chevron-right" label="Следующий месяц" onPress={() => step(31)} />
        </Row>
      </Row>
      <View aria-hidden style={styles.weekdays}>
        {weekdays.map((weekday) => (
          <Txt key={weekday} size={9} color={C.muted} style={styles.weekday}>
            {weekday}
          </Txt>
        ))}
      </View>
      <View style={styles.grid}>
        {days.map(({ day, busy }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the cells stay, and their days change
          <View key={index} style={styles.cell}>
            {day && (
              <Day
                number={Number(day.slice(-2))}
                month={monthName}
                busy={busy}
                selected={day === selected}
                today={day === today}
                onPress={() => onSelect(day)}
              />
            )}
          </View>
        ))}
      </View>
    </Card>
  );
}

function Arrow(props: { icon: IconName; label: string; onPress: () => void }) {
  return <CircleButton {...props} size={33} background="transparent" />;
}

type DayProps = {
  number: number;
  month: string;
  busy: boolean;
  selected: boolean;
  today: boolean;
  onPress: () => void;
};

function Day({ number, month, busy, selected, today, onPress }: DayProps) {
  const fill = selected ? C.cream : 'transparent';
  return (
    <GlassPressable
      role="button"
      aria-label={`${number} ${month}${busy ? ', есть планы' : ''}`}
      aria-selected={selected || undefined}
      hitSlop={4}
      onPress={onPress}
      style={[styles.day, { backgroundColor: fill, borderColor: today ? C.orange : fill }]}
    >
      <Txt size={12} maxFontSizeMultiplier={GROWTH.heading} color={selected ? C.paper : C.ink}>
        {number}
      </Txt>
      {busy && <View style={styles.dot} />}
    </GlassPressable>
  );
}

const seventh = '14.285%';

const styles = StyleSheet.create({
  card: { padding: 17, marginBottom: 24 },
  header: { justifyContent: 'space-between', marginBottom: 20 },
  title: { flexShrink: 1, textTransform: 'capitalize' },
  arrows: { gap: 3 },
  weekdays: { flexDirection: 'row', marginBottom: 10 },
  weekday: { width: seventh, textAlign: 'center' },
  grid: { flexDirection: 'row', flexWrap: 'wrap' },
  cell: { width: seventh, height: 43, alignItems: 'center' },
  day: {
    width: 35,
    height: 35,
    borderRadius: 18,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  dot: { position: 'absolute', bottom: 3, width: 3, height: 3, borderRadius: 2, backgroundColor: C.orange },
});
