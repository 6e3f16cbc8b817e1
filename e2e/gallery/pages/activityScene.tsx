/*
 * Shows the background of an activity with one glass card in the middle, which holds the warm
 * edge. The card needs its fixed size of 300 by 450, since no text gives it one.
 */
import { StyleSheet, View } from 'react-native';
import { GlassPanel } from '@/ui/glass/GlassPanel';
import { ActivitySceneBackground } from '@/ui/icons/ActivitySceneBackground';
import { ActivityWarmEdge } from '@/ui/icons/ActivityWarmEdge';

export default function ActivityScene() {
  return (
    <View style={styles.page}>
      <ActivitySceneBackground />
      <GlassPanel style={styles.card}>
        <ActivityWarmEdge />
      </GlassPanel>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  card: { width: 300, height: 450, borderRadius: 30 },
});
