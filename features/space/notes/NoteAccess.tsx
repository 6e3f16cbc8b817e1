/*
 * Shows who can read a note and lets its author change that. `AccessSwitch` is the button with the
 * present choice, and `AccessMenu` offers both choices. Neither keeps any state: the parent holds
 * the visibility and whether the menu is open, passes both down and reacts to the callbacks.
 */
import { StyleSheet, View } from 'react-native';
import type { Visibility } from '@/domain/base/common';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { Pressable } from '@/ui/motion/Pressable';
import { C, GROWTH } from '@/ui/tokens';

/**
 * The switch and the menu take their words from here, so the two can't differ. `as const` keeps
 * the icon names as literals instead of widening them to `string`.
 */
const ACCESS = {
  shared: { name: 'Для двоих', icon: 'users' },
  private: { name: 'Только мне', icon: 'lock' },
} as const;

type SwitchProps = {
  visibility: Visibility;
  open: boolean;
  /** For everybody but the author: nobody else may make the note private. */
  disabled: boolean;
  onPress: () => void;
};

/** Stands where a title would, and says who can read the note. */
export function AccessSwitch({ visibility, open, disabled, onPress }: SwitchProps) {
  const { name } = ACCESS[visibility];
  return (
    <GlassPressable
      role="button"
      aria-label={`Доступ к заметке: ${name}`}
      aria-expanded={open}
      disabled={disabled}
      onPress={onPress}
      style={styles.switch}
    >
      <Txt weight="semi" lines={1} maxFontSizeMultiplier={GROWTH.panel} style={styles.name}>
        {name}
      </Txt>
      {!disabled && <Icon name="chevron-down" size={16} color={C.muted} />}
    </GlassPressable>
  );
}

type MenuProps = {
  /**
   * The menu's distance from the top of the parent it is laid over, since it is positioned
   * absolutely.
   */
  top: number;
  visibility: Visibility;
  /**
   * Called also for the choice that is already checked. The menu doesn't close itself, so the
   * parent has to do that after a choice.
   */
  onChoose: (visibility: Visibility) => void;
  onClose: () => void;
};

/**
 * The pressable behind the menu fills the parent, so a tap beside the menu closes it. It has to
 * come before the menu: later siblings lie on top, and the other way round it would catch the taps
 * meant for the choices.
 */
export function AccessMenu({ top, visibility, onChoose, onClose }: MenuProps) {
  return (
    <>
      <Pressable
        role="button"
        aria-label="Закрыть выбор доступа"
        onPress={onClose}
        style={StyleSheet.absoluteFill}
      />
      <View aria-label="Выбор доступа" style={[styles.menu, { top }]}>
        <View role="radiogroup" aria-label="Доступ к записи">
          {(['shared', 'private'] as const).map((value) => (
            <GlassPressable
              key={value}
              role="radio"
              aria-label={ACCESS[value].name}
              aria-checked={value === visibility}
              onPress={() => onChoose(value)}
              style={styles.option}
            >
              <Icon name={ACCESS[value].icon} size={17} color={C.sageDark} />
              <Txt size={15} style={styles.optionName}>
                {ACCESS[value].name}
              </Txt>
              {value === visibility && <Icon name="check" size={17} />}
            </GlassPressable>
          ))}
        </View>
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  switch: { flex: 1, minWidth: 0, minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 4 },
  name: { flexShrink: 1 },
  // An opaque background. The menu lies over the web view of the note, which can't be blurred: with glass, the note's
  // text would show through.
  menu: {
    borderWidth: 1,
    borderColor: C.line,
    position: 'absolute',
    left: 18,
    minWidth: 200,
    paddingVertical: 4,
    borderRadius: 20,
    backgroundColor: C.cardRaised,
  },
  option: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 48, paddingHorizontal: 16 },
  optionName: { flexGrow: 1 },
});
