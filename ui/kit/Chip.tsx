import { StyleSheet } from 'react-native';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { C } from '@/ui/tokens';
import { HEADER_CONTROL_SIZE } from './headerControls';
import { Txt } from './Txt';

type Props = {
  title: string;
  onPress: () => void;
  selected?: boolean;
  /** What a screen reader says, where the title alone says too little. */
  label?: string;
  /** "tab" for a chip that filters the list under it. */
  role?: 'button' | 'tab';
};

/** One of several small choices side by side. */
export function Chip({ title, onPress, selected, label = title, role = 'button' }: Props) {
  return (
    <GlassPressable
      role={role}
      aria-label={label}
      aria-selected={selected}
      onPress={onPress}
      style={[styles.chip, { backgroundColor: selected ? C.orangeLight : C.cardRaised }]}
    >
      <Txt weight="semi" color={selected === false ? C.muted : C.ink}>
        {title}
      </Txt>
    </GlassPressable>
  );
}

const styles = StyleSheet.create({
  chip: {
    justifyContent: 'center',
    minHeight: HEADER_CONTROL_SIZE,
    paddingHorizontal: 18,
    borderRadius: HEADER_CONTROL_SIZE / 2,
  },
});
