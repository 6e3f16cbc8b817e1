import { Image, StyleSheet } from 'react-native';
import { mascotArt } from '../../../ui/icons/mascotArt';
import { photos } from '../../../ui/kit/photos';
import { Exhibit, Showcase } from '../Showcase';

export default function Pictures() {
  return (
    <Showcase>
      {Object.entries(mascotArt).map(([pose, source]) => (
        <Exhibit key={pose} name={pose}>
          <Image source={source} resizeMode="contain" style={styles.mascot} />
        </Exhibit>
      ))}
      {Object.entries(photos).map(([key, source]) => (
        <Exhibit key={key} name={key}>
          <Image source={source} resizeMode="cover" style={styles.photo} />
        </Exhibit>
      ))}
    </Showcase>
  );
}

const styles = StyleSheet.create({
  mascot: { width: '100%', height: 200 },
  photo: { width: '100%', height: 180, borderRadius: 20 },
});
