import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { CelebrationConfetti } from '@/ui/icons/CelebrationConfetti';

/** Confetti over the result of a game. It stands beside the result, as the last thing in the frame. */
export function Celebration({ active }: { active?: boolean }) {
  // Not that of the content, which settles after the first frames: a burst ends when its place changes its size.
  const { height } = useWindowDimensions();
  return (
    <View style={[styles.sky, { height }]}>
      <CelebrationConfetti active={active} />
    </View>
  );
}

const styles = StyleSheet.create({
  sky: { position: 'absolute', top: 0, left: 0, right: 0, pointerEvents: 'none' },
});
