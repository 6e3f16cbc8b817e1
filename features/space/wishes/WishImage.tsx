import { useState } from 'react';
import {
  Image,
  type LayoutChangeEvent,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';
import type { Wish } from '@/domain/records/wishes';
import { Icon } from '@/ui/icons/Icon';
import { usePictureFailure } from '@/ui/kit/usePictureFailure';
import { C } from '@/ui/tokens';
import { useCoverPicture } from './useCoverPicture';
import { wishImageFrame } from './wishImageCrop';

type Props = {
  wish: Wish;
  /** Without one, the cover fills its parent. */
  style?: StyleProp<ViewStyle>;
  /** Shows the part of the picture that was chosen in the editor. */
  thumbnail?: boolean;
  fulfilled?: boolean;
};

/** The cover of a wish, or a heart in its place. */
export function WishImage({ wish, style = styles.filling, thumbnail = false, fulfilled = false }: Props) {
  const picture = useCoverPicture(wish);
  const [failed, onError] = usePictureFailure(picture?.name);
  const [side, setSide] = useState(0);
  const measure = ({ nativeEvent: { layout } }: LayoutChangeEvent) =>
    setSide(Math.min(layout.width, layout.height));

  const frame = thumbnail ? wishImageFrame(wish.imageCrop, side) : undefined;
  return (
    <View onLayout={thumbnail ? measure : undefined} style={[styles.box, fulfilled && styles.darker, style]}>
      {picture && !failed ? (
        <Image
          source={picture.source}
          resizeMode={frame ? 'stretch' : 'cover'}
          // A phone would otherwise hold every photo of a list in memory at its full size.
          resizeMethod={thumbnail ? 'resize' : 'auto'}
          onError={onError}
          style={[styles.picture, frame ?? styles.filling, fulfilled && styles.faded]}
        />
      ) : (
        !fulfilled && <Icon name="heart" size={27} color={C.muted} />
      )}
      {fulfilled && (
        <View accessible role="img" aria-label="Сбылось">
          <Icon name="check" size={28} color={C.cream} />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden', backgroundColor: C.cardRaised },
  darker: { backgroundColor: C.card },
  filling: { width: '100%', height: '100%' },
  picture: { position: 'absolute', left: 0, top: 0 },
  faded: { opacity: 0.26 },
});
