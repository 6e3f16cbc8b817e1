import { useContext } from 'react';
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { Icon, type IconName } from '@/ui/icons/Icon';
import { SheetActionAlignmentContext } from '@/ui/menuContexts';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { sheetRow, sheetRows } from './sheetRow';
import { Txt } from './Txt';

type Props = {
  title: string;
  icon?: IconName;
  color?: string;
  onPress: () => void;
  disabled?: boolean;
  centred?: boolean;
  style?: StyleProp<ViewStyle>;
};

/** A row in the menu of a bottom sheet. */
export function SheetActionButton({ title, icon, color, onPress, disabled, style, ...props }: Props) {
  const centred = useContext(SheetActionAlignmentContext) === 'center' || props.centred;
  return (
    <MotionPressable
      role="button"
      aria-label={title}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        style,
        styles.row,
        centred && styles.centred,
        pressed && styles.pressed,
        disabled && styles.disabled,
      ]}
    >
      {icon && <Icon name={icon} size={21} color={color} />}
      <Txt size={15} color={color} style={[styles.title, centred && styles.centredTitle]}>
        {title}
      </Txt>
    </MotionPressable>
  );
}

const styles = StyleSheet.create({
  row: {
    ...sheetRow,
    ...sheetRows,
    justifyContent: 'flex-start',
    gap: 16,
    minHeight: 54,
    borderWidth: 0,
    backgroundColor: 'transparent',
    shadowOpacity: 0,
    elevation: 0,
  },
  centred: { justifyContent: 'center' },
  pressed: { opacity: 0.78, backgroundColor: 'rgba(240,232,222,.055)' },
  disabled: { opacity: 0.35 },
  title: { flexShrink: 1, lineHeight: 22 },
  centredTitle: { textAlign: 'center' },
});
