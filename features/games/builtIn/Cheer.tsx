import { Image, StyleSheet, View } from 'react-native';
import { mascotArt } from '@/ui/icons/mascotArt';

/** Nobody wins a small game, so the mascot is glad for both. */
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
