import { StyleSheet } from 'react-native';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';
import { HEADER_CONTROL_SIZE } from './headerControls';
import { Txt } from './Txt';

/** A small action under a text. It takes hardly more room than a line, but is large enough for a finger. */
export function InlineAction({ title, onPress }: { title: string; onPress: () => void }) {
  return (
    <MotionPressable role="button" aria-label={title} onPress={onPress} style={styles.link}>
      <Txt weight="semi" color={C.sageDark}>
        {title}
      </Txt>
    </MotionPressable>
  );
}

const styles = StyleSheet.create({
  link: {
    alignSelf: 'flex-start',
    justifyContent: 'center',
    minWidth: HEADER_CONTROL_SIZE,
    minHeight: HEADER_CONTROL_SIZE,
    marginVertical: -8,
  },
});
