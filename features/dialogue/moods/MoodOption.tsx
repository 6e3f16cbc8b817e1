import { type ReactNode, useContext } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { haptic } from '@/platform/input/haptic';
import { Icon } from '@/ui/icons/Icon';
import { sheetRow } from '@/ui/kit/sheetRow';
import { Txt } from '@/ui/kit/Txt';
import { SheetMenuContext } from '@/ui/menuContexts';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';

type Props = {
  title: string;
  sign: ReactNode;
  chosen: boolean;
  onPress: () => void;
  /** Two such options share a row, unless large letters need the whole row. */
  half?: boolean;
};

/** The width of «На подъёме», so that the longest title stays in one line. */
const LONGEST_TITLE = 80;

/** A mood or a need to choose: a row of the menu in a bottom sheet, a raised card anywhere else. */
export function MoodOption({ title, sign, chosen, onPress, half }: Props) {
  const inMenu = useContext(SheetMenuContext);
  const { fontScale } = useWindowDimensions();
  return (
    <MotionPressable
      role="radio"
      aria-label={title}
      aria-checked={chosen}
      onPress={() => {
        haptic();
        onPress();
      }}
      style={({ pressed }) => [
        styles.option,
        !inMenu && styles.raised,
        half && [styles.half, { minWidth: 70 + LONGEST_TITLE * fontScale }],
        pressed && styles.pressed,
        chosen && styles.chosen,
      ]}
    >
      {sign}
      <Txt size={15} weight={chosen ? 'semi' : 'regular'} style={styles.title}>
        {title}
      </Txt>
      {chosen && (
        <View style={half && styles.inCorner}>
          <Icon name="check" size={16} color={C.cream} />
        </View>
      )}
    </MotionPressable>
  );
}

const styles = StyleSheet.create({
  option: { ...sheetRow, gap: 14, minHeight: 46 },
  raised: { backgroundColor: C.cardRaised },
  pressed: { backgroundColor: 'rgba(240,232,222,.055)' },
  chosen: { backgroundColor: C.orangeLight },
  title: { flex: 1 },
  half: { flexBasis: '40%', flexGrow: 1, gap: 8, minHeight: 64 },
  // The check mark. Beside the title it would take so much room that the title needs a second line.
  inCorner: { position: 'absolute', top: 7, right: 10 },
});
