import { Image, type ImageStyle, type StyleProp, StyleSheet } from 'react-native';
import { useCloudMediaUri } from '@/cloud/media/useCloudMediaUri';
import { C } from '@/ui/tokens';
import { photoOf } from './photos';
import { usePictureFailure } from './usePictureFailure';

type Props = {
  /** One of the photos that come with the application. */
  imageKey?: string;
  /** A photo of the pair's own. Until this device has a copy of it, the one of `imageKey` shows. */
  uri?: string;
  style?: StyleProp<ImageStyle>;
  onError?: () => void;
};

export function Photo({ imageKey, uri, style, onError }: Props) {
  const own = useCloudMediaUri(uri);
  const [failed, remember] = usePictureFailure(own);
  return (
    <Image
      // An `Image` that has failed never tries again. The new key mounts another one once the picture can be loaded.
      key={String(failed)}
      source={own ? { uri: own } : photoOf(imageKey)}
      resizeMode="cover"
      onError={() => {
        remember();
        onError?.();
      }}
      style={[styles.photo, style]}
    />
  );
}

const styles = StyleSheet.create({
  photo: { width: '100%', height: 180, backgroundColor: C.sage },
});
