import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { ActivityCollectionArtwork } from '@/features/activities/tiles/ActivityCollectionArtwork';
import { ActivityDateCover } from '@/features/activities/tiles/ActivityDateCover';
import { collectionSurface, surfaceForeground } from '@/features/activities/tiles/surfaces';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';
import { AdultMark, CollectionCounter, CollectionDisc } from './CollectionMarks';
import { type CollectionProps, PLAIN_SURFACE } from './collectionProps';

type Props = CollectionProps & {
  /** The icon to show if the collection's cover has none. */
  icon?: string;
  /** An icon on a disc, in place of the drawing. */
  circle?: boolean;
};

export function ActivityCollectionListItem({ collection, onOpen, icon, adult = false, circle }: Props) {
  const { id, cover, count } = collection;
  const title = useGenderText()(collection.title);
  const surface = collectionSurface(id);
  const ink = surface ? surfaceForeground(surface) : C.ink;
  return (
    <Card onPress={onOpen} style={{ backgroundColor: surface ?? PLAIN_SURFACE }}>
      {/* `Card` is made of glass, which dims its colour. Without the same colour here, the picture would stand out. */}
      <View style={[styles.row, { backgroundColor: surface }]}>
        {!cover?.photo && <CollectionCounter count={count} color={ink} />}
        <View
          aria-hidden
          style={[
            styles.picture,
            { backgroundColor: surface ?? (adult ? '#753348' : '#644B58') },
            circle && styles.besideCount,
          ]}
        >
          {cover?.photo ? (
            <ActivityDateCover collection={collection} style={styles.photo} />
          ) : circle ? (
            <CollectionDisc icon={cover?.icon ?? icon} color={ink} />
          ) : (
            <ActivityCollectionArtwork collectionId={id} cover={cover} adult={adult} />
          )}
        </View>
        <Txt
          size={16}
          lines={cover?.photo ? 1 : 2}
          color={ink}
          maxFontSizeMultiplier={GROWTH.panel}
          style={styles.title}
        >
          {title}
        </Txt>
        {adult && !title.includes('18+') && <AdultMark color={ink} />}
      </View>
    </Card>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 14, padding: 6, paddingRight: 14 },
  picture: {
    width: 80,
    height: 88,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 15,
    overflow: 'hidden',
  },
  besideCount: { alignItems: 'flex-end' },
  // A photo is wider than `picture`: it fills the height, and only its middle is to be seen.
  photo: { width: 160, height: 88 },
  title: { flex: 1 },
});
