/*
 * Lays two gradients over one another inside a `BlurTarget`, so that glass given the same `ref`
 * can show them blurred. `subtle` swaps only the opaque one underneath; the translucent one on top
 * stays the same.
 */
import type { RefObject } from 'react';
import { StyleSheet, type View } from 'react-native';
import { BlurTarget } from '@/platform/screen/blur';
import { LinearGradient } from '@/platform/screen/gradient';

/**
 * Both gradients share these stops, so each list of colours below needs exactly three entries.
 */
const STOPS = [0, 0.52, 1] as const;
const WINE = ['#1C171B', '#3A202C', '#171516'] as const;
const SUBTLE_WINE = ['#181517', '#251A21', '#171516'] as const;
const SHADE = ['rgba(23,21,22,.30)', 'rgba(47,24,34,.55)', 'rgba(23,21,22,.78)'] as const;

/** What lies behind the whole application, and shines through its glass. */
export function GlassBackdrop({ subtle, ref }: { subtle?: boolean; ref?: RefObject<View | null> }) {
  return (
    <BlurTarget ref={ref} aria-hidden style={styles.backdrop}>
      <LinearGradient
        colors={subtle ? SUBTLE_WINE : WINE}
        locations={STOPS}
        style={StyleSheet.absoluteFill}
      />
      <LinearGradient colors={SHADE} locations={STOPS} style={StyleSheet.absoluteFill} />
    </BlurTarget>
  );
}

const styles = StyleSheet.create({
  backdrop: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
});
