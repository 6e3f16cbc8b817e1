import { StyleSheet } from 'react-native';
import { LinearGradient } from '@/platform/screen/gradient';

/** A very faint light from the upper left, laid over the content of a card. */
export function QuietCardFinish({ radius }: { radius: number }) {
  return (
    <LinearGradient
      aria-hidden
      colors={['rgba(255,247,240,0.035)', 'rgba(22,16,20,0.016)']}
      start={{ x: 0.15, y: 0 }}
      end={{ x: 0.85, y: 1 }}
      style={[styles.finish, { borderRadius: radius }]}
    />
  );
}

const styles = StyleSheet.create({
  finish: {
    ...StyleSheet.absoluteFill,
    pointerEvents: 'none',
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: 'rgba(255,245,236,0.12)',
  },
});
