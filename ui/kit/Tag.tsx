import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { GlassPanel } from '@/ui/glass/GlassPanel';
import { C } from '@/ui/tokens';
import { Txt } from './Txt';

type Props = { children?: ReactNode; color?: string; background?: string };

export function Tag({ children, color, background = C.cardRaised }: Props) {
  return (
    <GlassPanel tone="control" style={[styles.tag, { backgroundColor: background }]}>
      <Txt size={10} weight="bold" color={color} style={styles.text}>
        {children}
      </Txt>
    </GlassPanel>
  );
}

const styles = StyleSheet.create({
  tag: { alignSelf: 'flex-start', borderRadius: 20, paddingHorizontal: 10, paddingVertical: 6 },
  text: { letterSpacing: 0.7 },
});
