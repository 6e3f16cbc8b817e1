import type { ViewProps } from 'react-native';

// The origin of a message is who wrote it, and when. A phone's screen reader says it after the bubble, and a browser's
// with the row.

export const originOfBubble = (origin: string): ViewProps => ({ 'aria-valuetext': origin });

export const originOfRow = (_origin: string): ViewProps => ({});
