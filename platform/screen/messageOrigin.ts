import type { ViewProps } from 'react-native';

// Whose a message is, and when it was written, stands on the screen by its side and in small letters. A screen reader
// hears it after what the message says.

export const originOfBubble = (origin: string): ViewProps => ({ 'aria-valuetext': origin });

export const originOfRow = (_origin: string): ViewProps => ({});
