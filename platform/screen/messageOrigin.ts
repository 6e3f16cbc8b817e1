import type { ViewProps } from 'react-native';

// The origin of a message is who wrote it, and when. On the screen one sees that by the side on which the message
// stands, and by the time in its corner. A phone's screen reader says it after the message.

export const originOfBubble = (origin: string): ViewProps => ({ 'aria-valuetext': origin });

export const originOfRow = (_origin: string): ViewProps => ({});
