import { StyleSheet, View } from 'react-native';
import { C } from '@/ui/tokens';

/** The line under a countdown. `left` runs from 1 down to 0. */
export function TimeBar({ left }: { left: number }) {
  return (
    <View style={styles.track}>
      <View style={[styles.left, { width: `${100 * left}%` }]} />
    </View>
  );
}

const styles = StyleSheet.create({
  track: { height: 3, borderRadius: 2, overflow: 'hidden', backgroundColor: C.line },
  left: { height: 3, backgroundColor: C.purple },
});
