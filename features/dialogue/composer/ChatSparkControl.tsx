import { useDeferredValue } from 'react';
import { StyleSheet, View } from 'react-native';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { ComposerButton } from './ComposerButton';
import { CHAT_COMPOSER_TOUCH_SIZE } from './composerSizes';
import { DockingMascot } from './DockingMascot';

type Props = {
  onPress: () => void;
  showMascot: boolean;
  /** The mascot may begin its flight. */
  dockReady: boolean;
  onDocked: () => void;
};

/** The way from the dialogue to today's selection. The mascot shows it by diving into it. */
export function ChatSparkControl({ onPress, showMascot, dockReady, onDocked }: Props) {
  const moves = !useReducedMotion();
  // It is a drawing of many parts, and nobody should have to wait for it.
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
