import type { ViewProps } from 'react-native';

/** In a browser `aria-selected` is only for tabs and options. A button that is chosen counts as pressed. */
export const chosenButton = (chosen: boolean | undefined) => ({ 'aria-pressed': chosen }) as ViewProps;
