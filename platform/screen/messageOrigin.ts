import type { ViewProps } from 'react-native';

// The origin of a message is who wrote it, and when. On the screen, its side and the small letters tell that. A phone's
// screen reader says it after the message.

export const originOfBubble = (origin: string): ViewProps => ({ 'aria-valuetext': origin });

export const originOfRow = (_origin: string): ViewProps => ({});
