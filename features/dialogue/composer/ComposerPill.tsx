import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { GlassRow } from '@/ui/glass/GlassPanel';
import { CHAT_COMPOSER_SIZE, CHAT_COMPOSER_TOUCH_SIZE } from './composerSizes';

/** The glass in the middle of the composer's row, level with the round controls beside it. */
export function ComposerPill({ children, style }: { children: ReactNode; style?: StyleProp<ViewStyle> }) {
  return (
    <GlassRow tone="control" style={[styles.pill, style]}>
      {children}
    </GlassRow>
  );
}

const styles = StyleSheet.create({
  pill: {
    flex: 1,
    minWidth: 0,
    minHeight: CHAT_COMPOSER_SIZE,
    marginVertical: (CHAT_COMPOSER_TOUCH_SIZE - CHAT_COMPOSER_SIZE) / 2,
    borderRadius: CHAT_COMPOSER_SIZE / 2,
  },
});
