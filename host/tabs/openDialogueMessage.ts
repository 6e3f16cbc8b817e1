import { createContext } from 'react';

/**
 * Closes all that lies over the tabs and opens the dialogue, at one message when an id is given. Where this is null,
 * screens show no links to the dialogue.
 */
export const OpenDialogueMessage = createContext<((messageId?: string) => void) | null>(null);
