import { Image, type ImageSourcePropType, StyleSheet, View } from 'react-native';
import { Photo } from '@/ui/kit/Photo';

type Props = {
  title: string;
  /** The key of a built-in photo. */
  image: string;
  /** A picture to show in place of that photo. It is shown whole, and not cropped. */
  source?: ImageSourcePropType;
};

export function DateArticleCover({ title, image, source }: Props) {
  return (
    <View testID="date-article-cover" accessible role="img" aria-label={`Обложка: ${title}`}>
      {source ? (
        <Image source={source} resizeMode="contain" style={[styles.cover, styles.whole]} />
      ) : (
        <Photo imageKey={image} style={styles.cover} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  cover: { width: '100%', height: 218, borderRadius: 24 },
  whole: { backgroundColor: '#21161D' },
});
