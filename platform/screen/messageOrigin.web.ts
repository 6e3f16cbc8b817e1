import type { ViewProps } from 'react-native';

// A browser reads the name of a group as it enters it.

export const originOfBubble = (_origin: string): ViewProps => ({});

export const originOfRow = (origin: string): ViewProps => ({ role: 'group', 'aria-label': origin });
