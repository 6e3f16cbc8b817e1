/*
 * Shows the date ideas as cards in random order, under a row of filter tabs. The order and the
 * selected tab are local state, and the visible cards are worked out from both at each render. A
 * pressed card only reports its id through the callback, so the parent decides what opens.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { dates } from '@/domain/activities/texts/builtInDates';
import { shuffled } from '@/domain/recommendation/randomDraws';
import { ActivityMeta } from '@/ui/kit/ActivityMeta';
import { Card } from '@/ui/kit/Card';
import { Chip } from '@/ui/kit/Chip';
import { Photo } from '@/ui/kit/Photo';
import { Txt } from '@/ui/kit/Txt';

const ALL = 'Все';
/**
 * Apart from the first, these are both the labels of the tabs and the values compared with an
 * idea's category. They must be spelled exactly like the categories, or the tab stays empty.
 */
const filters = [ALL, 'Дома', 'В городе', 'Творчество', 'На природе'];

export function DateIdeaList({ onOpen }: { onOpen: (id: string) => void }) {
  // Shuffled in the initialiser, so once per mount. Shuffling during render would make the cards
  // jump whenever another tab is pressed.
  const [ideas] = useState(() => shuffled(dates, Math.random));
  const [filter, setFilter] = useState(ALL);
  return (
    <View style={styles.list}>
      <ScrollView
        horizontal
        role="tablist"
        showsHorizontalScrollIndicator={false}
        contentContainerStyle={styles.filters}
      >
        {filters.map((title) => (
          <Chip
            key={title}
            role="tab"
            title={title}
            selected={title === filter}
            onPress={() => setFilter(title)}
          />
        ))}
      </ScrollView>
      {ideas
        .filter(({ category }) => filter === ALL || category === filter)
        .map(({ id, title, imageKey, duration, category }) => (
          <Card key={id} onPress={() => onOpen(id)}>
            <Photo imageKey={imageKey} style={styles.photo} />
            <View style={styles.caption}>
              <Txt size={23} weight="serif" lines={1}>
                {title}
              </Txt>
              <ActivityMeta minutes={duration} format={category} />
            </View>
          </Card>
        ))}
    </View>
  );
}

const styles = StyleSheet.create({
  list: { gap: 14 },
  filters: { gap: 8 },
  photo: { height: 153 },
  caption: { gap: 2, paddingHorizontal: 16, paddingTop: 12, paddingBottom: 14 },
});
