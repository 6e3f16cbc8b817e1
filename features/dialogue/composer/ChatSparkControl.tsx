import { useDeferredValue } from 'react';
import { StyleSheet, View } from 'react-native';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { ComposerButton } from './ComposerButton';
import { CHAT_COMPOSER_TOUCH_SIZE } from './composerSizes';
import { DockingMascot } from './DockingMascot';

type Props = {
  onPress: () => void;
  showMascot: boolean;
  /** Whether the dialogue is completely in view. Only then does the mascot fly. */
  dockReady: boolean;
  onDocked: () => void;
};

/** The button that opens today's selection of activities. The mascot draws attention to it by diving into it. */
export function ChatSparkControl({ onPress, showMascot, dockReady, onDocked }: Props) {
  const moves = !useReducedMotion();
  // The mascot is a drawing of many parts. It is drawn after the dialogue, which would open more slowly otherwise.
  const hasMascot = useDeferredValue(moves, false);
  return (
    <View style={styles.box}>
      {hasMascot && <DockingMascot shown={showMascot} ready={dockReady} onDocked={onDocked} />}
      <ComposerButton icon="spark" label="Открой подборку на сегодня" onPress={onPress} />
    </View>
  );
}

const styles = StyleSheet.create({
  box: { width: CHAT_COMPOSER_TOUCH_SIZE, height: CHAT_COMPOSER_TOUCH_SIZE },
});
