import type { Ref } from 'react';
import { type PressableProps, Pressable as SystemPressable, type View } from 'react-native';
import { useMeantPress } from './useMeantPress';

/**
 * React Native's `Pressable`, but without accidental presses: when the first half of a double tap has brought this
 * control under the finger, the second half is ignored.
 */
export function Pressable({ onPress, ...rest }: PressableProps & { ref?: Ref<View> }) {
  return <SystemPressable {...rest} onPress={useMeantPress(onPress, rest)} />;
}
