import { Image, StyleSheet, View } from 'react-native';
import { useCloudMediaUri } from '@/cloud/media/useCloudMediaUri';
import { Icon } from '@/ui/icons/Icon';
import { builtInPhoto } from '@/ui/kit/photos';
import { usePictureFailure } from '@/ui/kit/usePictureFailure';
import { C } from '@/ui/tokens';

type Props = {
  uri?: string;
  /** Names one of the photos that come with the application. It shows if there is no `uri`. */
  imageKey?: string;
  height?: number;
  /** A narrow tile at the side of a card. */
  compact?: boolean;
};

export function NotePhoto({ uri, imageKey, height = 170, compact = false }: Props) {
  const address = useCloudMediaUri(uri);
  const source = address ? { uri: address } : builtInPhoto(imageKey);
  const [broken, onError] = usePictureFailure(address);
  return (
    <View style={[styles.tile, compact ? styles.compact : styles.wide, { height }]}>
      {source && !broken ? (
        <Image source={source} resizeMode="cover" onError={onError} style={styles.picture} />
      ) : (
        <Icon name={source || uri ? 'image' : 'link'} size={compact ? 23 : 30} color={C.sageDark} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  tile: {
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    backgroundColor: C.orangeLight,
  },
  // Without `maxWidth`, a wide window would crop the picture to a strip.
  wide: { width: '100%', maxWidth: 420, borderRadius: 13 },
  compact: { width: 88 },
  picture: { width: '100%', height: '100%' },
});
