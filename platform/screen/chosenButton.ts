import type { ViewProps } from 'react-native';

/** Tells screen readers that a button is chosen. Give it to a `Pressable` of your own: the kit's do so by themselves. */
export const chosenButton = (chosen: boolean | undefined): ViewProps => ({ 'aria-selected': chosen });
