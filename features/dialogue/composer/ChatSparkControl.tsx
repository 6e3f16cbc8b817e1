import { StyleSheet, View } from 'react-native';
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
  return (
    <View style={styles.box}>
      {showMascot && <DockingMascot ready={dockReady} onDocked={onDocked} />}
      <ComposerButton icon="spark" label="Открой подборку на сегодня" onPress={onPress} />
    </View>
  );
}

const styles = StyleSheet.create({
  box: { width: CHAT_COMPOSER_TOUCH_SIZE, height: CHAT_COMPOSER_TOUCH_SIZE },
});
