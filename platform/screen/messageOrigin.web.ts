import type { ViewProps } from 'react-native';

// The origin says who wrote a message, and when. In a browser it is the name of the group around the message,
// which a screen reader says first.

export const originOfBubble = (_origin: string): ViewProps => ({});

export const originOfRow = (origin: string): ViewProps => ({ role: 'group', 'aria-label': origin });
