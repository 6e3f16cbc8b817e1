/*
 * Shows the confetti over the backdrop, with a button that asks for another burst. Each press
 * gives `CelebrationConfetti` a new `burstKey`.
 */
import { useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { GlassBackdrop } from '@/ui/glass/GlassBackdrop';
import { CelebrationConfetti } from '@/ui/icons/CelebrationConfetti';
import { text } from '@/ui/tokens';

export default function Confetti() {
  // Counts up from 0 and doesn't repeat a value while the page is mounted, so each press differs
  // from the last.
  const [burst, setBurst] = useState(0);
  return (
    <View style={styles.page}>
      <GlassBackdrop />
      <Pressable role="button" onPress={() => setBurst(burst + 1)}>
        <Text style={text(16)}>Ещё раз</Text>
      </Pressable>
      <CelebrationConfetti burstKey={burst} />
    </View>
  );
}

const styles = StyleSheet.create({ page: { flex: 1, alignItems: 'center', justifyContent: 'center' } });
