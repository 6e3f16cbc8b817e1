/*
 * Draws a collection as a card in one of three forms: a photo, a compact tile or a standard block
 * with a drawing or an icon. `ActivityCollectionCard` picks the form and settles the title and the
 * surface, so the forms get them ready and only choose fallback colours. The text colour is
 * derived from the background wherever the surface can vary.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { ActivityCollectionArtwork } from '@/features/activities/tiles/ActivityCollectionArtwork';
import { ActivityDateCover } from '@/features/activities/tiles/ActivityDateCover';
import { collectionSurface, surfaceForeground } from '@/features/activities/tiles/surfaces';
import { openTile } from '@/features/activities/tiles/tileProps';
import { activityTileTitle, withAdultMark, withoutAdultMark } from '@/features/activities/tiles/tileTitles';
import { LinearGradient } from '@/platform/screen/gradient';
import { QuietCardFinish } from '@/ui/glass/QuietCardFinish';
import { Icon, iconName } from '@/ui/icons/Icon';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C, GROWTH } from '@/ui/tokens';
import { AdultMark, CollectionCounter } from './CollectionMarks';
import { type CollectionProps, PLAIN_SURFACE } from './collectionProps';

type Props = CollectionProps & {
  /** The form for rows that scroll sideways: the drawing and the title on one colour. */
  compact?: boolean;
  /**
   * Lowers the standard form from 198 to 176. The other forms don't read it, and `game` wins over
   * it.
   */
  square?: boolean;
  /** The cover's icon in place of its drawing. */
  game?: boolean;
  /** The background, if it isn't the colour that the collection has in its category. */
  surface?: string;
  style?: StyleProp<ViewStyle>;
};

/**
 * `title` is the text to draw, which can differ from `collection.title`: it is the short title, or
 * the full one without its adult mark.
 */
type FormProps = Props & { title: string };

export function ActivityCollectionCard(props: Props) {
  const { id, shortTitle, title, cover } = props.collection;
  // A photo wins over `compact`, which then only makes the corners of `PhotoForm` rounder.
  const Form = cover?.photo ? PhotoForm : props.compact ? CompactForm : StandardForm;
  const surface = props.surface ?? collectionSurface(id);
  // The adult mark is taken out of the full title because the forms draw their own «18+», which
  // would otherwise appear twice.
  return <Form {...props} title={shortTitle ?? withoutAdultMark(title)} surface={surface} />;
}

/**
 * The label for screen readers is built from the collection's own title, with the adult mark put
 * into words, since the mark in the corner is a separate text.
 */
function CompactForm({ collection, title, onOpen, adult = false, surface, style }: FormProps) {
  const backgroundColor = surface ?? (adult ? '#BC3C59' : '#A95E85');
  const ink = surface ? surfaceForeground(surface) : '#FFF6F0';
  return (
    <MotionPressable
      role="button"
      aria-label={withAdultMark(collection.shortTitle ?? collection.title, adult)}
      onPress={() => openTile(onOpen)}
      style={({ pressed }) => [styles.compact, { backgroundColor, opacity: pressed ? 0.88 : 1 }, style]}
    >
      <View aria-hidden style={{ height: adult ? 120 : 111 }}>
        <ActivityCollectionArtwork collectionId={collection.id} cover={collection.cover} adult={adult} />
      </View>
      {adult && <AdultMark color={ink} />}
      <View style={styles.compactCaption}>
        <Txt size={15} lines={2} color={ink} maxFontSizeMultiplier={GROWTH.tile} style={styles.title}>
          {activityTileTitle(title)}
        </Txt>
      </View>
      <QuietCardFinish radius={20} />
    </MotionPressable>
  );
}

/**
 * Ignores `surface`: the background is `PLAIN_SURFACE` unless `style`, which comes last, replaces
 * it.
 */
function PhotoForm({ collection, title, onOpen, adult, compact, style }: FormProps) {
  return (
    <Card onPress={onOpen} style={[styles.plain, compact && styles.rounder, style]}>
      <ActivityDateCover collection={collection} style={styles.photo} />
      <View style={styles.caption}>
        <Txt size={16} lines={1}>
          {title}
        </Txt>
        {adult && (
          <Txt size={10} color={C.sageDark}>
            18+
          </Txt>
        )}
      </View>
    </Card>
  );
}

function StandardForm({ collection, title, onOpen, adult, square, game, surface, style }: FormProps) {
  const { id, cover, count } = collection;
  // Alternates two shades by the cover's variant: 3 % 2 is 1 and gives '#68232D', while a missing
  // variant counts as 0 and gives '#411C29'.
  const adultBlock = (cover?.variant ?? 0) % 2 === 0 ? '#411C29' : '#68232D';
  // Must be a six-digit hex colour, because the fade appends two digits for transparency:
  // '#411C29' becomes '#411C2900'. A colour name or a short form would break the gradient.
  const block = surface ?? (adult ? adultBlock : C.cardRaised);
  const ink = surfaceForeground(block);
  // The picture is positioned absolutely and adds no height, so `minHeight` has to be greater to
  // leave room for the title: 58 for a game, 44 for a square card and 46 otherwise.
  const [pictureHeight, minHeight] = game ? [100, 158] : square ? [132, 176] : [152, 198];
  return (
    <Card onPress={onOpen} style={[styles.plain, style]}>
      <View style={[styles.block, { minHeight, backgroundColor: block }]}>
        <View aria-hidden style={[styles.picture, { height: pictureHeight }]}>
          {game ? (
            <Icon name={iconName(cover?.icon, 'grid')} size={42} color={ink} />
          ) : (
            <ActivityCollectionArtwork collectionId={id} cover={cover} adult={adult} />
          )}
          <LinearGradient colors={[`${block}00`, block]} style={styles.fade} />
        </View>
        <CollectionCounter count={count} color={ink} />
        {adult && <AdultMark color={ink} />}
        <Txt size={16} lines={2} color={ink} style={styles.caption}>
          {title}
        </Txt>
      </View>
    </Card>
  );
}

/**
 * `fade` covers the lowest 36 of the picture, so that the drawing melts into the block with no
 * visible edge. `caption` is shared by the photo and standard forms.
 */
const styles = StyleSheet.create({
  compact: { justifyContent: 'space-between', borderRadius: 20, overflow: 'hidden' },
  compactCaption: { minHeight: 55, justifyContent: 'flex-end', paddingHorizontal: 13, paddingBottom: 13 },
  title: { lineHeight: 21 },
  plain: { backgroundColor: PLAIN_SURFACE },
  rounder: { borderRadius: 24 },
  photo: { height: 126 },
  caption: { padding: 13 },
  block: { flexGrow: 1, justifyContent: 'flex-end' },
  picture: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    alignItems: 'center',
    justifyContent: 'center',
  },
  fade: { position: 'absolute', left: 0, right: 0, bottom: 0, height: 36 },
});
