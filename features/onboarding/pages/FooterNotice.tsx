import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { C } from '@/ui/tokens';

/** A message above the buttons. It has a background of its own, since the page may scroll beneath it. */
export function FooterNotice({ children }: { children: ReactNode }) {
  return <View style={styles.notice}>{children}</View>;
}

const styles = StyleSheet.create({
  notice: {
    marginHorizontal: -8,
    paddingHorizontal: 8,
    paddingBottom: 6,
    borderRadius: 14,
    backgroundColor: C.paper,
  },
});
