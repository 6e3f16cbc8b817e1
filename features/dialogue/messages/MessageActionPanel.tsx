import { StyleSheet, View } from 'react-native';
import { Sheet, type SheetProps } from '@/ui/sheet/Sheet';

type Props = Pick<SheetProps, 'visible' | 'interactive' | 'onClose' | 'title' | 'closeHandle' | 'children'>;

/**
 * The sheet in which `MessageActions` shows. It opens while a finger still holds the message. A new window would take
 * over that touch, so the sheet has none of its own (`embedded`).
 */
export function MessageActionPanel(props: Props) {
  if (!props.visible) return null;
  return (
    <View style={[styles.overlay, props.interactive === false && styles.passive]}>
      <Sheet embedded name="Действия с сообщением" {...props} />
    </View>
  );
}

const styles = StyleSheet.create({
  overlay: { ...StyleSheet.absoluteFill, zIndex: 1000 },
  passive: { pointerEvents: 'none' },
});
