import { useGenderText } from '@/cloud/account/useGenderText';
import type { ChatMessage } from '@/domain/records/dialogue';
import { isAuthored } from '@/store/dialogue/messageTexts';

type Worded = Pick<ChatMessage, 'from' | 'forwardedFrom' | 'authored' | 'scenarioSessionId'>;

/**
 * Gives the function that words a message: in its bubble, a quote, a menu, a copy. What the application's authors have written
 * speaks to the reader, and an option that was chosen for whoever has chosen it. What people write stays as it is.
 */
export function useMessageWording() {
  const forReader = useGenderText();
  const answers = { me: useGenderText('me', 'answer'), partner: useGenderText('partner', 'answer') };
  return (message: Worded, text: string) => {
    if (isAuthored(message)) return forReader(message.authored ?? text);
    const { from, scenarioSessionId } = message;
    return scenarioSessionId && from !== 'system' ? answers[from](text) : text;
  };
}
