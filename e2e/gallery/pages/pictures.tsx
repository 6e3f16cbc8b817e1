/*
 * Lays out every mascot pose and every photo, each under its own key. The lists come from the
 * entries of mascotArt and photos, so a picture added to either appears here without a change.
 */
import { Image, StyleSheet } from 'react-native';
import { Exhibit, Showcase } from '@/e2e/gallery/Showcase';
import { mascotArt } from '@/ui/icons/mascotArt';
import { Photo } from '@/ui/kit/Photo';
import { photos } from '@/ui/kit/photos';

export default function Pictures() {
  return (
    <Showcase>
      {Object.entries(mascotArt).map(([pose, source]) => (
        <Exhibit key={pose} name={pose}>
          <Image source={source} resizeMode="contain" style={styles.mascot} />
        </Exhibit>
      ))}
      {Object.keys(photos).map((key) => (
        <Exhibit key={key} name={key}>
          <Photo imageKey={key} style={styles.photo} />
        </Exhibit>
      ))}
    </Showcase>
  );
}

/**
 * The mascots fill the width at a fixed height; 'contain' scales each one to fit without cropping.
 */
const styles = StyleSheet.create({
  mascot: { width: '100%', height: 200 },
  photo: { borderRadius: 20 },
});
