import type { Ref } from 'react';
import { type PressableProps, Pressable as SystemPressable, type View } from 'react-native';
import { useMeantPress } from './useMeantPress';

/** React Native's `Pressable`. It ignores the second half of a double tap if it has only just come under the finger. */
export function Pressable({ onPress, ...rest }: PressableProps & { ref?: Ref<View> }) {
  return <SystemPressable {...rest} onPress={useMeantPress(onPress, rest)} />;
}
