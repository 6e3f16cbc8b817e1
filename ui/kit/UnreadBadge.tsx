import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { C } from '@/ui/tokens';
import { Txt } from './Txt';

/**
 * The number of unread messages, at the corner of a button that leads to them. Screen readers skip the badge: they read
 * the number out with the button's label.
 */
export function UnreadBadge({ count, style }: { count: number; style: StyleProp<ViewStyle> }) {
  if (count === 0) return null;
  return (
    <View aria-hidden style={[styles.badge, style]}>
      <Txt size={10} weight="bold" color={C.white} allowFontScaling={false} style={styles.count}>
        {count > 99 ? '99+' : count}
      </Txt>
    </View>
  );
}

const styles = StyleSheet.create({
  badge: {
    position: 'absolute',
    minWidth: 18,
    height: 18,
    paddingHorizontal: 4,
    borderRadius: 9,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: C.action,
    pointerEvents: 'none',
  },
  count: { lineHeight: 14 },
});
