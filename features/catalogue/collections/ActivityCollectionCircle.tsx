/*
 * Draws a collection as a button made of an icon on a disc with one line of text below it.
 */
import { StyleSheet } from 'react-native';
import { openTile } from '@/features/activities/tiles/tileProps';
import { withAdultMark } from '@/features/activities/tiles/tileTitles';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';
import { CollectionDisc } from './CollectionMarks';
import type { CollectionProps } from './collectionProps';

type Props = CollectionProps & {
  /** The icon to show if the collection's cover has none. */
  icon?: string;
  backgroundColor?: string;
};

export function ActivityCollectionCircle(props: Props) {
  const { collection, onOpen, icon, adult = false, backgroundColor = C.card } = props;
  // Serves both as the visible text and as the label for screen readers. The adult mark is part of
  // it, as there is no `AdultMark` on a circle.
  const label = withAdultMark(collection.shortTitle ?? collection.title, adult);
  return (
    <MotionPressable
      role="button"
      aria-label={label}
      onPress={() => openTile(onOpen)}
      style={({ pressed }) => [styles.circle, { opacity: pressed ? 0.6 : 1 }]}
    >
      <CollectionDisc icon={collection.cover?.icon ?? icon} backgroundColor={backgroundColor} />
      <Txt size={12} lines={1}>
        {label}
      </Txt>
    </MotionPressable>
  );
}

/**
 * The fixed width leaves 16 on each side of the disc, which is 64 wide, and keeps a long label
 * from spreading the circles apart.
 */
const styles = StyleSheet.create({ circle: { width: 96, alignItems: 'center', gap: 8 } });
