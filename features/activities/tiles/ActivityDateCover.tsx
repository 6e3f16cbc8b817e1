import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Photo } from '@/ui/kit/Photo';
import { dateCovers } from './drawings/dateCovers';
import { Picture } from './drawings/Picture';
import type { TileCollection } from './tileProps';

type Props = {
  collection: Pick<TileCollection, 'id' | 'cover'>;
  /** Has to give the cover its size and its round corners. */
  style?: StyleProp<ViewStyle>;
};

/** The cover of a collection of dates: its drawing, or without one its photo. */
export function ActivityDateCover({ collection: { id, cover }, style }: Props) {
  const drawn = dateCovers[id];
  if (!drawn) {
    return (
      <View style={[style, styles.clipped]}>
        <Photo imageKey={cover?.photo ?? 'nature'} style={styles.photo} />
      </View>
    );
  }
  return (
    <View
      aria-hidden
      testID={`date-cover-${id}`}
      style={[style, styles.clipped, styles.untouched, { backgroundColor: drawn.surface }]}
    >
      <Picture viewBox="0 0 220 121" shape={drawn.scene} />
    </View>
  );
}

const styles = StyleSheet.create({
  clipped: { overflow: 'hidden' },
  untouched: { pointerEvents: 'none' },
  photo: { width: '100%', height: '100%' },
});
