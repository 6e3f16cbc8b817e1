import { StyleSheet, View } from 'react-native';
import { useCloudMediaUri } from '@/cloud/media/useCloudMediaUri';
import { Icon } from '@/ui/icons/Icon';
import { Photo } from '@/ui/kit/Photo';
import { Txt } from '@/ui/kit/Txt';
import { usePictureFailure } from '@/ui/kit/usePictureFailure';
import { C } from '@/ui/tokens';

type Props = { imageKey?: string; uri?: string; radius?: number };

/**
 * A photo that fills the box around it. When a sent photo can't be shown, no built-in picture takes its place: people
 * would take that for the photo that was sent.
 */
export function PairPhoto({ imageKey, uri, radius = 0 }: Props) {
  const address = useCloudMediaUri(uri);
  const [broken, onError] = usePictureFailure(address);
  const box = [styles.box, { borderRadius: radius }];
  if (!uri || (address && !broken)) {
    return <Photo imageKey={imageKey} uri={uri} onError={onError} style={box} />;
  }
  return (
    <View style={[box, styles.empty]}>
      <Icon name="image" size={28} color={C.muted} />
      {broken && (
        <Txt size={12} color={C.muted}>
          Фото недоступно
        </Txt>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { height: '100%', backgroundColor: 'rgba(240,232,222,.055)' },
  empty: { alignItems: 'center', justifyContent: 'center', gap: 8 },
});
