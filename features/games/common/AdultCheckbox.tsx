/*
 * Draws a line of consent that is one checkbox as a whole. It keeps no state of its own: a press
 * reports the opposite of `checked` through `onChange`, and the tick changes only when the parent
 * passes the new value back.
 */
import { StyleSheet } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { haptic } from '@/platform/input/haptic';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C, GROWTH } from '@/ui/tokens';

type Props = { checked: boolean; onChange: (checked: boolean) => void };

/**
 * Both the spoken label and the visible line are built from this text. The visible line adds that
 * any step may be skipped.
 */
const CONSENT = 'Нам обоим есть 18 лет, и мы оба хотим играть';

/** The start button of some games for adults waits for this tick, each time anew. It is neither stored nor sent. */
export function AdultCheckbox({ checked, onChange }: Props) {
  // The hook returns a function that words a text, and it is called at once.
  const consent = useGenderText()(CONSENT);
  return (
    <MotionPressable
      role="checkbox"
      aria-label={consent}
      aria-checked={checked}
      onPress={() => {
        haptic();
        onChange(!checked);
      }}
      style={styles.row}
    >
      <Icon name={checked ? 'check-square' : 'square'} size={22} color={checked ? C.orange : C.muted} />
      <Txt size={13} maxFontSizeMultiplier={GROWTH.panel} style={styles.text}>
        {`${consent}. Любой шаг можно пропустить.`}
      </Txt>
    </MotionPressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
  text: { flex: 1 },
});
