import type { ReactNode } from 'react';
import { ScrollView, StyleSheet } from 'react-native';

type Props = {
  children: ReactNode;
  circles?: boolean;
  /** The margin of the page. The first item begins at the margin, and the items scroll up to the edge of the screen. */
  inset?: number;
  id?: string;
};

export function ActivityCollectionRail({ children, circles = false, inset = 16, id }: Props) {
  return (
    <ScrollView
      horizontal
      nestedScrollEnabled
      showsHorizontalScrollIndicator={false}
      testID={id && `rail-${id}`}
      style={{ flexGrow: 0, marginHorizontal: -inset }}
      contentContainerStyle={[circles ? styles.circles : styles.cards, { paddingHorizontal: inset }]}
    >
      {children}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  cards: { flexGrow: 1, gap: 10, alignItems: 'stretch' },
  circles: { gap: 4, alignItems: 'flex-start' },
});
