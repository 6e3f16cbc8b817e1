/*
 * Wraps React Native's pressable so that a press shows as a small, short shrink. The pressed state
 * is kept here, because the scale, its duration and any `style` or `children` function depend on
 * it in the same render. Presses pass through `useMeantPress` before they reach the caller's
 * `onPress`, while press-in and press-out update the state first and are then handed on.
 */
import { type ReactNode, type Ref, useContext, useState } from 'react';
import {
  type GestureResponderEvent,
  Pressable,
  type PressableProps,
  type StyleProp,
  StyleSheet,
  type View,
  type ViewStyle,
} from 'react-native';
import Animated, { cubicBezier } from 'react-native-reanimated';
import { chosenButton } from '@/platform/screen/chosenButton';
import { SheetMenuContext } from '@/ui/menuContexts';
import { useReducedMotion } from './MotionProvider';
import { motion } from './motion';
import { useMeantPress } from './useMeantPress';

/**
 * Created once, outside the component: a new component type in each render would remount the
 * control.
 */
const AnimatedPressable = Animated.createAnimatedComponent(Pressable);

/** The curve of `motion.ease`, in the form in which styles take it. */
const ease = cubicBezier(1 / 3, 1, 2 / 3, 1);

type Pressed = { pressed: boolean };

export type MotionPressableProps = Omit<PressableProps, 'style' | 'children'> & {
  ref?: Ref<View>;
  style?: StyleProp<ViewStyle> | ((state: Pressed) => StyleProp<ViewStyle>);
  children?: ReactNode | ((state: Pressed) => ReactNode);
  /** False for a control that keeps its size while it is pressed. */
  animatePress?: boolean;
};

/** A pressable that shrinks a little while it is pressed. */
export function MotionPressable({
  style,
  children,
  animatePress = true,
  disabled,
  onPress,
  onPressIn,
  onPressOut,
  'aria-selected': chosen,
  ...rest
}: MotionPressableProps) {
  const [pressed, setPressed] = useState(false);
  // `onPressOut` may never be called when a control is disabled while a finger is on it.
  if (disabled && pressed) setPressed(false);
  // `aria-selected` was taken out of `rest`, so a change of it alone doesn't make this count as
  // another control.
  const press = useMeantPress(onPress, rest);
  const reduced = useReducedMotion();
  const moves = animatePress && !reduced && !disabled;
  const inMenu = useContext(SheetMenuContext);

  const own = typeof style === 'function' ? style({ pressed }) : style;
  // A later `transform` replaces an earlier one entirely, so the caller's own is read here and the
  // scale is appended to it below.
  const { transform } = StyleSheet.flatten(own) ?? {};
  const scale = moves && pressed ? (inMenu ? 0.965 : 0.985) : 1;
  // Belongs to the direction that begins now: in a menu, 65 ms for shrinking and 190 ms for
  // growing back.
  const duration = pressed ? (inMenu ? 65 : motion.pressIn) : inMenu ? 190 : motion.pressOut;
  return (
    <AnimatedPressable
      {...rest}
      {...(rest.role === 'button' ? chosenButton(chosen) : { 'aria-selected': chosen })}
      disabled={disabled}
      onPress={press}
      onPressIn={(event: GestureResponderEvent) => {
        setPressed(true);
        onPressIn?.(event);
      }}
      onPressOut={(event: GestureResponderEvent) => {
        setPressed(false);
        onPressOut?.(event);
      }}
      style={[
        own,
        { transform: [...(Array.isArray(transform) ? transform : []), { scale }] },
        moves && {
          transitionProperty: 'transform',
          transitionDuration: duration,
          transitionTimingFunction: ease,
        },
      ]}
    >
      {typeof children === 'function' ? children({ pressed }) : children}
    </AnimatedPressable>
  );
}
