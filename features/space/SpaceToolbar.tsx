/*
 * Draws the bar above the three pages of the space screen and reports presses, keeping no state of
 * its own. The selected sub-tab and the period come in as props, and they decide both what stands
 * on the left and which button stands on the right. Presses go back through the callbacks, and the
 * bar changes once the new props arrive.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { useToday } from '@/platform/running/useNow';
import { CircleButton } from '@/ui/kit/CircleButton';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C, GROWTH } from '@/ui/tokens';
import { usePageMargins } from '@/ui/viewport/usePageMargins';
import { type Period, timelinePeriodLabel } from './moments/timelinePeriods';
import type { SubTab } from './spaceMachine';

/**
 * The order here is the order on screen, and `title` is both the visible text and the accessible
 * name.
 */
const subTabs: { id: SubTab; title: string }[] = [
  { id: 'memory', title: 'Моменты' },
  { id: 'note', title: 'Заметки' },
  { id: 'wish', title: 'Желания' },
];

type Props = {
  subTab: SubTab;
  /**
   * While this is undefined, the timeline shows the tabs too. On the other two pages it is
   * ignored.
   */
  period?: Period;
  /**
   * Called for the selected tab as well. The wishes page depends on that: a second press on its
   * tab brings back the full list after a single day was shown.
   */
  onSelect: (subTab: SubTab) => void;
  onPeriod: () => void;
  /**
   * The timeline has no add button, so «memory» can't be passed here.
   */
  onAdd: (kind: 'note' | 'wish') => void;
};

/**
 * Shows the three sub-tabs or, in the timeline, the month being read. The button beside them chooses a month there, and
 * adds a note or a wish on the other two pages.
 */
export function SpaceToolbar({ subTab, period, onSelect, onPeriod, onAdd }: Props) {
  const today = useToday();
  return (
    <View style={[styles.bar, usePageMargins()]}>
      {subTab === 'memory' && period ? (
        <Txt role="heading" size={23} weight="serif" maxFontSizeMultiplier={GROWTH.panel} style={styles.left}>
          {timelinePeriodLabel(period, today)}
        </Txt>
      ) : (
        <ScrollView horizontal showsHorizontalScrollIndicator={false} style={styles.left}>
          <View role="tablist" style={styles.tabs}>
            {subTabs.map(({ id, title }) => (
              <MotionPressable
                key={id}
                role="tab"
                aria-label={title}
                aria-selected={id === subTab}
                onPress={() => onSelect(id)}
                style={styles.tab}
              >
                <View style={[styles.pill, id === subTab && styles.selected]}>
                  <Txt
                    weight="semi"
                    maxFontSizeMultiplier={GROWTH.bar}
                    color={id === subTab ? C.ink : C.muted}
                  >
                    {title}
                  </Txt>
                </View>
              </MotionPressable>
            ))}
          </View>
        </ScrollView>
      )}
      {subTab === 'memory' ? (
        <CircleButton
          icon="calendar"
          label="Выбрать год и месяц"
          background="transparent"
          onPress={onPeriod}
        />
      ) : (
        <CircleButton
          icon="plus"
          label={subTab === 'note' ? 'Добавить заметку' : 'Добавить желание'}
          background={C.action}
          color={C.white}
          onPress={() => onAdd(subTab)}
        />
      )}
    </View>
  );
}

/**
 * The tabs sit in a horizontal scroller that takes the free width, so enlarged text can be
 * scrolled to and doesn't push the round button off the bar.
 */
const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: 52 },
  left: { flex: 1 },
  tabs: { flexDirection: 'row' },
  tab: { justifyContent: 'center', minHeight: 44 },
  pill: { paddingHorizontal: 13, paddingVertical: 8, borderRadius: 22 },
  selected: { backgroundColor: C.orangeLight },
});
