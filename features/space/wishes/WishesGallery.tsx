/*
 * Filters a list of wishes by the selected category tab and lays the result out as cards in one to
 * three columns. `WishesGallery` only picks a key, and a changed key remounts `Gallery`, which
 * holds the selected tab. `Gallery` derives the tabs and the shown wishes anew in each render, and
 * passes the latter to `Cards`. `Cards` in turn keeps its own count of mounted rows, which starts
 * over whenever another tab is selected.
 */
import { type ReactNode, startTransition, useEffect, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import type { Person } from '@/domain/base/common';
import type { Wish } from '@/domain/records/wishes';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';
import { ALL_WISHES, type CategoryTab, categoryTabs, wishesOfTab } from './categoryTabs';
import { WishCard } from './WishCard';

type Props = {
  wishes: Wish[];
  person: Person;
  onOpen: (wish: Wish) => void;
  /** Says which wishes are listed, if these aren't all. */
  scopeLabel?: string;
  onClearScope?: () => void;
  /**
   * Shown only when `wishes` itself has no entries. A selected tab without wishes gets a short
   * text instead.
   */
  empty?: ReactNode;
};

/** The cards of the wishes, under a tab for each category. */
export function WishesGallery(props: Props) {
  // The list of another person or day starts anew, with the tab «Все».
  return <Gallery key={JSON.stringify([props.person, props.scopeLabel])} {...props} />;
}

function Gallery({ wishes, onOpen, scopeLabel, onClearScope, empty }: Props) {
  const [selected, setSelected] = useState(ALL_WISHES);
  const tabs = categoryTabs(wishes);
  // The selected category can vanish, for example when its last wish is deleted or moved to
  // another one. Setting state during render makes React render again at once, before the children
  // see the stale tab. It can't loop, since the condition is false as soon as `selected` is
  // `ALL_WISHES`.
  if (selected !== ALL_WISHES && !tabs.some(({ id }) => id === selected)) setSelected(ALL_WISHES);
  const shown = wishesOfTab(wishes, selected);

  return (
    <View style={styles.gallery}>
      {Boolean(scopeLabel) && (
        <View style={styles.scope}>
          <Txt size={12} color={C.muted} style={styles.scopeLabel}>
            {scopeLabel}
          </Txt>
          <Button title="Все желания" variant="ghost" compact onPress={() => onClearScope?.()} />
        </View>
      )}
      {tabs.length > 0 && (
        <ScrollView horizontal showsHorizontalScrollIndicator={false}>
          <View role="tablist" style={styles.tabs}>
            {tabs.map((tab) => (
              <Tab key={tab.id} tab={tab} selected={tab.id === selected} onSelect={setSelected} />
            ))}
          </View>
        </ScrollView>
      )}
      {wishes.length > 0 && shown.length === 0 && <Txt color={C.muted}>Пока нет желаний</Txt>}
      {shown.length > 0 && <Cards key={selected} wishes={shown} onOpen={onOpen} />}
      {wishes.length === 0 && empty}
    </View>
  );
}

function Tab({
  tab,
  selected,
  onSelect,
}: {
  tab: CategoryTab;
  selected: boolean;
  onSelect: (id: string) => void;
}) {
  return (
    <MotionPressable
      role="tab"
      aria-label={`Категория: ${tab.title}`}
      aria-selected={selected}
      onPress={() => onSelect(tab.id)}
      style={[styles.tab, selected && styles.selectedTab]}
    >
      <Txt size={13} weight="medium" color={selected ? C.ink : C.muted}>
        {tab.title}
      </Txt>
    </MotionPressable>
  );
}

/** Enough rows to fill the part of the window below the wish board. */
const ROWS_AT_ONCE = 5;

function Cards({ wishes, onOpen }: Pick<Props, 'wishes' | 'onOpen'>) {
  const { width } = useWindowDimensions();
  // The width of the window decides, not that of the gallery: 599 gives one column, 600 two and
  // 900 three.
  const columns = width >= 900 ? 3 : width >= 600 ? 2 : 1;

  // Rows below the edge of the window are added in portions, so that a long list opens as fast as a short one.
  const [rows, setRows] = useState(ROWS_AT_ONCE);
  // With 3 columns and 40 wishes, 15 cards are drawn first, then 30, then up to 45, which covers
  // them all and ends the timers.
  const more = rows * columns < wishes.length;
  useEffect(() => {
    if (!more) return;
    // The transition lets React interrupt the drawing of new rows for more urgent updates, such as
    // a press.
    const timer = setTimeout(() => startTransition(() => setRows(rows + ROWS_AT_ONCE)), 100);
    // Drops the pending portion when the cards unmount, as they do on a change of tab.
    return () => clearTimeout(timer);
  }, [more, rows]);

  return (
    <View style={styles.cards}>
      {wishes.slice(0, rows * columns).map((wish) => (
        <Cell key={wish.id} wish={wish} columns={columns} onOpen={onOpen} />
      ))}
    </View>
  );
}

function Cell({ wish, columns, onOpen }: { wish: Wish; columns: 1 | 2 | 3 } & Pick<Props, 'onOpen'>) {
  return <WishCard wish={wish} onOpen={() => onOpen(wish)} style={widths[columns]} />;
}

/**
 * The keys are the possible numbers of columns. Two cards leave 2% of the row for one gap of 10,
 * three leave 4% for two gaps, so either fits once the row is at least 500 wide. Wider cards could
 * wrap too early.
 */
const widths = StyleSheet.create({ 1: { width: '100%' }, 2: { width: '49%' }, 3: { width: '32%' } });

const styles = StyleSheet.create({
  gallery: { gap: 12 },
  scope: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  scopeLabel: { flex: 1 },
  tabs: { flexDirection: 'row', gap: 8 },
  tab: {
    justifyContent: 'center',
    minHeight: 44,
    paddingHorizontal: 16,
    borderRadius: 22,
    borderWidth: 1,
    borderColor: C.line,
    backgroundColor: C.card,
  },
  selectedTab: { borderColor: '#89504E', backgroundColor: C.orangeLight },
  cards: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
});
