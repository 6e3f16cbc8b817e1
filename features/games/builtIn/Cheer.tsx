import { Image, StyleSheet, View } from 'react-native';
import { mascotArt } from '@/ui/icons/mascotArt';

/** The mascot at the end of a small game. Nobody wins those, so it hugs both. */
export function Cheer() {
  return (
    <View aria-hidden style={styles.stage}>
      <Image source={mascotArt.hug} resizeMode="contain" style={styles.mascot} />
    </View>
  );
}

const styles = StyleSheet.create({
  stage: { height: 180, alignItems: 'center', justifyContent: 'center' },
  mascot: { width: 160, height: 160 },
});
