import type { ViewProps, ViewStyle } from 'react-native';

/** What a control needs besides its touches when it is worked by holding and sliding. A phone needs nothing. */
export const heldControl: {
  style: ViewStyle;
  /** @param activate does without holding what the control is for */
  props(activate: () => void): ViewProps;
} = { style: {}, props: () => ({}) };
