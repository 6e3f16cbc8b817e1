import type { TextInputProps, TextStyle, ViewProps } from 'react-native';

/** What a message's field needs in a browser. On a phone it grows with its text, and keeps the focus, by itself. */
export const messageField = {
  style: {} as TextStyle,
  props: (_send: () => void): TextInputProps => ({}),
  /** For the row that holds the field and its buttons. */
  rowProps: {} as ViewProps,
};

/** Opens a message's menu by the right mouse button or by a key. A phone has neither. */
export const contextMenuProps = (_open: () => void): ViewProps => ({});

/** Tells when the button of a mouse is let go. */
export const mouseUpProps = (_end: (mouse: { pageX: number; pageY: number }) => void): ViewProps => ({});
