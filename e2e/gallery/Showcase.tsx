/*
 * Lays out a gallery page as a backdrop with a scrolling column over it, and gives each sample a
 * caption. The backdrop's ref goes down through `GlassTarget`, so glass among the children can
 * find the view behind it.
 */
import { type ReactNode, useRef } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { GlassBackdrop } from '@/ui/glass/GlassBackdrop';
import { GlassTarget } from '@/ui/glass/glassContexts';
import { C, text } from '@/ui/tokens';

/** A page of the gallery, on the backdrop of the application. */
export function Showcase({ children }: { children: ReactNode }) {
  // The ref object itself is passed on, not its `current`, which is still null during the first
  // render.
  const backdrop = useRef<View>(null);
  return (
    <View style={styles.page}>
      <GlassBackdrop ref={backdrop} />
      <GlassTarget value={backdrop}>
        <ScrollView contentContainerStyle={styles.content}>{children}</ScrollView>
      </GlassTarget>
    </View>
  );
}

/** One component in one state. */
export function Exhibit({ name, row, children }: { name: string; row?: boolean; children: ReactNode }) {
  // Without `row` the samples stack in a column. With it they stand side by side and wrap when the
  // width runs out.
  return (
    <View style={styles.exhibit}>
      <Text style={styles.name}>{name}</Text>
      <View style={row ? styles.row : styles.column}>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  content: { paddingHorizontal: 20, paddingVertical: 24, gap: 24 },
  exhibit: { gap: 10 },
  name: { ...text(11, C.muted, 'medium'), letterSpacing: 0.4 },
  column: { gap: 10 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 },
});
