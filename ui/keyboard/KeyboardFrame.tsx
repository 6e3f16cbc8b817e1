import { createContext, type Ref, useContext, useImperativeHandle, useMemo, useRef } from 'react';
import { Dimensions, type LayoutChangeEvent, StyleSheet, View, type ViewProps } from 'react-native';
import Animated, { type SharedValue, useAnimatedStyle, useSharedValue } from 'react-native-reanimated';
import { useKeyboardHeight } from '@/platform/input/keyboardHeight';
import { measureOnScreen } from '@/platform/screen/screenPlace';
import { overlap } from './following';

type Frame = {
  keyboard: Readonly<SharedValue<number>>;
  /** How far the lower edge of the frame lies above that of the screen. */
  gap: Readonly<SharedValue<number>>;
};

const Around = createContext<Frame | null>(null);

/** For views that follow the keyboard, such as `KeyboardLift`. Outside any frame, they take the keyboard for closed. */
export function useKeyboardFrame(): Frame | null {
  return useContext(Around);
}

type Props = ViewProps & {
  ref?: Ref<View>;
  enabled?: boolean;
  /** Whether the frame itself makes room. If not, only views inside that follow the keyboard move out of its way. */
  resize?: boolean;
};

/** Makes room for the keyboard below its content, since the window keeps its size when the keyboard opens. */
export function KeyboardFrame({
  ref,
  enabled = true,
  resize = true,
  style,
  onLayout,
  children,
  ...rest
}: Props) {
  const keyboard = useKeyboardHeight();
  const gap = useSharedValue(0);
  const view = useRef<View>(null);
  useImperativeHandle(ref, () => view.current as View);

  const measure = (event: LayoutChangeEvent) => {
    onLayout?.(event);
    if (!view.current) return;
    measureOnScreen(view.current, (_x, y, _width, height) => {
      gap.set(Math.max(0, Dimensions.get('screen').height - y - height));
    });
  };
  const pads = enabled && resize;
  const room = useAnimatedStyle(
    () => ({ paddingBottom: pads ? overlap(keyboard.get(), gap.get()) : 0 }),
    [pads, keyboard, gap],
  );
  const frame = useMemo(() => ({ keyboard, gap }), [keyboard, gap]);
  return (
    <Around value={frame}>
      <Animated.View {...rest} ref={view} onLayout={measure} style={[style, room]}>
        <View testID="keyboard-content-viewport" style={styles.content}>
          {children}
        </View>
      </Animated.View>
    </Around>
  );
}

const styles = StyleSheet.create({ content: { flex: 1, minHeight: 0 } });
