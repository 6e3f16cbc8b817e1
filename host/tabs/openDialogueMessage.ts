import { createContext } from 'react';

/**
 * Closes all that lies over the tabs and opens the dialogue, at one message when an id is given. Screens show their
 * links to the dialogue only where there is a way.
 */
export const OpenDialogueMessage = createContext<((messageId?: string) => void) | null>(null);
