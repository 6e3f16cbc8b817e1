import { StyleSheet, View } from 'react-native';
import { Sheet, type SheetProps } from '@/ui/sheet/Sheet';

type Props = Pick<SheetProps, 'visible' | 'interactive' | 'onClose' | 'title' | 'closeHandle' | 'children'>;

/** A sheet without a window of its own: a window would take the touch of the finger that has opened it. */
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
