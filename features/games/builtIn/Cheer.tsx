import { Image, StyleSheet, View } from 'react-native';
import { CelebrationConfetti } from '@/ui/icons/CelebrationConfetti';
import { mascotArt } from '@/ui/icons/mascotArt';

/** Nobody wins a small game, so the mascot is glad for both. */
export function Cheer() {
  return (
    <View aria-hidden style={styles.stage}>
      <Image source={mascotArt.hug} resizeMode="contain" style={styles.mascot} />
      <View style={styles.sky}>
        <CelebrationConfetti />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  stage: { height: 180, alignItems: 'center', justifyContent: 'center' },
  /** Up over the result, and out to the edges of the screen. */
  sky: { position: 'absolute', left: -32, right: -32, bottom: -40, height: 500, pointerEvents: 'none' },
  mascot: { width: 160, height: 160 },
});
