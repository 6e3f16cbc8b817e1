/*
 * Wraps a screen made for portrait and lays an opaque prompt over it while the window is wide and
 * low. The window's size, the `active` flag and the device's ability to turn decide together
 * whether the prompt shows. The children stay mounted underneath, so they keep their state until
 * the window is upright again. Through `PortraitContext` they can tell that they are inside such a
 * screen.
 */
import { createContext, type ReactNode, useEffect, useState } from 'react';
import { type ColorValue, StyleSheet, Text, View } from 'react-native';
import { keyboard } from '@/platform/input/keyboard';
import { outOfReach } from '@/platform/input/keyControl';
import { canBeTurned } from '@/platform/screen/orientation';
import { Pressable } from '@/ui/motion/Pressable';
import { C, needsPortrait, text } from '@/ui/tokens';
import { useActivityViewport } from './activityViewport';
import { usePortraitOrientation } from './usePortraitOrientation';

/** True inside a screen that is made for an upright phone. */
export const PortraitContext = createContext(false);

type Props = {
  children: ReactNode;
  /**
   * While false, the prompt never shows and `PortraitContext` is false for the children.
   */
  active?: boolean;
  /**
   * Called by the button in the prompt, so that a person can leave without turning the phone.
   */
  onClose: () => void;
  /** The colour behind the screen. A screen that moves in over another one makes it transparent, so that both show. */
  background?: ColorValue;
};

/** Keeps a screen upright. Where that isn't possible, it hides the screen and asks the person to turn the phone. */
export function PortraitScreen({ children, active = true, onClose, background = C.paper }: Props) {
  // This height leaves out a browser's keyboard. With the plain window height, opening the
  // keyboard could push a wide window below 600 and cover the field being typed in.
  const { width, height } = useActivityViewport();
  // The function itself is passed, so React calls it on the first render only, and the answer
  // holds for as long as the screen is mounted.
  const [turns] = useState(canBeTurned);
  // A window of 800 by 400 is covered, one of 800 by 600 isn't.
  const covered = active && turns && needsPortrait(width, height);
  usePortraitOrientation(active);
  // The field that has the keyboard open is hidden now, and the keyboard would take room from the
  // prompt.
  useEffect(() => {
    if (covered) keyboard.dismiss();
  }, [covered]);

  return (
    <PortraitContext value={active}>
      <View testID="portrait-screen" style={[styles.screen, { backgroundColor: background }]}>
        <View
          testID="portrait-screen-content"
          {...outOfReach(covered)}
          style={[styles.content, covered && styles.hidden]}
        >
          {children}
        </View>
        {covered && (
          <View testID="portrait-orientation-prompt" aria-modal style={styles.prompt}>
            <View style={styles.phone} />
            <Text role="heading" style={styles.title}>
              Продолжим вертикально
            </Text>
            <Text style={styles.line}>Поверни устройство или увеличь высоту окна.</Text>
            <Pressable role="button" aria-label="Назад" onPress={onClose} style={styles.back}>
              <Text style={text(14, C.ink, 'medium')}>Назад</Text>
            </Pressable>
          </View>
        )}
      </View>
    </PortraitContext>
  );
}

/**
 * `hidden` uses opacity, so the content keeps its layout. Opacity alone would still let it take
 * touches, hence `pointerEvents`.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, width: '100%', minHeight: 0 },
  content: { flex: 1, minHeight: 0 },
  hidden: { opacity: 0, pointerEvents: 'none' },
  prompt: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 14,
    padding: 24,
    backgroundColor: C.paper,
  },
  phone: { width: 28, height: 44, borderWidth: 2, borderColor: C.muted, borderRadius: 7, marginBottom: 2 },
  title: { ...text(25), fontFamily: 'Lora_400Regular', lineHeight: 33, textAlign: 'center' },
  line: { ...text(14, C.muted), lineHeight: 21, textAlign: 'center' },
  back: { minHeight: 44, paddingHorizontal: 24, justifyContent: 'center' },
});
