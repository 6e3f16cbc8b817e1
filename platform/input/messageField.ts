import type { TextInputProps, TextStyle, ViewProps } from 'react-native';

/** What the field of a messenger needs in a browser. A phone's grows, and keeps its focus, by itself. */
export const messageField = {
  style: {} as TextStyle,
  props: (_send: () => void): TextInputProps => ({}),
  /** For the row that holds the field and its buttons. */
  rowProps: {} as ViewProps,
};

/** The second mouse button and the menu key. A phone has neither. */
export const contextMenuProps = (_open: () => void): ViewProps => ({});
