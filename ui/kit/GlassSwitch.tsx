import { StyleSheet, Switch, View } from 'react-native';
import { outOfReach } from '@/platform/input/keyControl';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';

type State = { value: boolean; disabled?: boolean };

type Props = State & { 'aria-label': string; onValueChange: (value: boolean) => void };

/** A switch that stands by itself. A whole row that switches has a `SwitchMark` at its end. */
export function GlassSwitch({ value, disabled, onValueChange, ...rest }: Props) {
  return (
    <MotionPressable
      {...rest}
      role="switch"
      aria-checked={value}
      disabled={disabled}
      animatePress={false}
      onPress={() => onValueChange(!value)}
      style={styles.target}
    >
      <SwitchMark value={value} disabled={disabled} />
    </MotionPressable>
  );
}

/** The system's switch, which is too small to hit: it only shows a state, and what lies around it takes the press. */
export function SwitchMark({ value, disabled }: State) {
  return (
    <View {...outOfReach(true)} style={styles.mark}>
      <Switch
        trackColor={track}
        thumbColor={value ? C.cream : '#C7BBC5'}
        value={value}
        disabled={disabled}
        {...browserThumb}
      />
    </View>
  );
}

const track = { false: '#5A505B', true: C.action };

/** Only a browser takes this property: the colour of the thumb while the switch is on. */
const browserThumb = { activeThumbColor: C.cream };

const styles = StyleSheet.create({
  target: { minWidth: 44, minHeight: 44, alignItems: 'flex-end', justifyContent: 'center' },
  mark: { pointerEvents: 'none' },
});
