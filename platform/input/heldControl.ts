import type { ViewProps, ViewStyle } from 'react-native';

/**
 * The style and the props that a browser needs for a control that is worked by holding and sliding, such as the
 * microphone. A phone needs none.
 */
export const heldControl: {
  style: ViewStyle;
  /** @param activate does what the control is for without holding, for a keyboard or a screen reader */
  props(activate: () => void): ViewProps;
} = { style: {}, props: () => ({}) };
