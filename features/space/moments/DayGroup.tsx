import { StyleSheet, View } from 'react-native';
import { noonOfDay } from '@/domain/base/localTime';
import { dayLabel } from '@/domain/calendar/calendarRules';
import type { TimelineDay } from '@/domain/space/moments';
import { useToday } from '@/platform/running/useNow';
import { GLASS_SCROLL_BOTTOM } from '@/ui/glass/glassContexts';
import { CircleButton } from '@/ui/kit/CircleButton';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';
import { StoryCard, type StorySetting } from './StoryCard';
import { HEADING_HEIGHT, MOMENT_GAP } from './timelineLayout';

/** The width that is left free for the line at the left of the days. */
export const RAIL_WIDTH = 20;
const DOT = 7;

type Props = {
  group: TimelineDay;
  setting: StorySetting;
  highlightedId?: string;
  /** Only the first day has a button to add a moment. */
  onAdd?: () => void;
  /** Only for the last day: with room below, it too can be scrolled to the top. */
  minHeight?: number;
  /** Without an id, the height is that of the heading. */
  onMeasure: (height: number, momentId?: string) => void;
};

/** A day of the timeline, on the line that joins them all. */
export function DayGroup({ group, setting, highlightedId, onAdd, minHeight, onMeasure }: Props) {
  const { day, part, moments } = group;
  const today = useToday();
  const last = minHeight !== undefined;
  return (
    <View style={last && { minHeight, paddingBottom: GLASS_SCROLL_BOTTOM }}>
      <View style={styles.day}>
        <View
          style={[styles.line, { top: onAdd ? HEADING_HEIGHT / 2 : 0, bottom: last ? 2 * MOMENT_GAP : 0 }]}
        />
        {!part && (
          <View onLayout={({ nativeEvent }) => onMeasure(nativeEvent.layout.height)} style={styles.heading}>
            <View style={styles.dot} />
            <Txt
              role="heading"
              size={20}
              weight="serif"
              maxFontSizeMultiplier={GROWTH.heading}
              style={styles.date}
            >
              {day ? dayLabel(noonOfDay(day), noonOfDay(today)) : 'Без даты'}
            </Txt>
            {onAdd && (
              <CircleButton
                icon="plus"
                label="Запечатлеть момент"
                background={C.action}
                color={C.white}
                onPress={onAdd}
              />
            )}
          </View>
        )}
        {moments.map((moment) => (
          <View
            key={moment.id}
            onLayout={({ nativeEvent }) => onMeasure(nativeEvent.layout.height, moment.id)}
            style={styles.moment}
          >
            <StoryCard moment={moment} setting={setting} highlighted={moment.id === highlightedId} />
          </View>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  day: { paddingLeft: RAIL_WIDTH },
  line: { position: 'absolute', left: (DOT - 1) / 2, width: 1, backgroundColor: C.line },
  heading: { flexDirection: 'row', alignItems: 'center', minHeight: HEADING_HEIGHT },
  dot: {
    position: 'absolute',
    left: -RAIL_WIDTH,
    width: DOT,
    height: DOT,
    borderRadius: DOT / 2,
    backgroundColor: C.sageDark,
  },
  date: { flex: 1 },
  moment: { paddingBottom: MOMENT_GAP },
});
