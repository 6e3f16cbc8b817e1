import type { ViewProps } from 'react-native';

/**
 * Tells screen readers that a button is chosen. Only for a plain `Pressable`, since a
 * `MotionPressable` does so by itself.
 */
export const chosenButton = (chosen: boolean | undefined): ViewProps => ({ 'aria-selected': chosen });
