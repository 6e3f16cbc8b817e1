import type { ViewProps } from 'react-native';

/** In a browser only tabs and options are selected. Buttons are pressed. */
export const chosenButton = (chosen: boolean | undefined) => ({ 'aria-pressed': chosen }) as ViewProps;
