import type { ViewProps, ViewStyle } from 'react-native';

/**
 * For a control that is worked by holding and sliding, such as the microphone: what it needs beside its
 * touches. On a phone that is nothing.
 */
export const heldControl: {
  style: ViewStyle;
  /** @param activate does what the control is for without holding, for a keyboard or a screen reader */
  props(activate: () => void): ViewProps;
} = { style: {}, props: () => ({}) };
