import { useEffect } from 'react';
import { clearTextSelection } from '@/platform/input/textSelection';

/** The hold that opens a message's actions also selects a word in a browser, which nobody meant. */
export function useDialogueTextSelection(messageId?: string | null): void {
  useEffect(() => {
    if (messageId) clearTextSelection();
  }, [messageId]);
}
