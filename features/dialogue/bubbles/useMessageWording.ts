import { useGenderText } from '@/cloud/account/useGenderText';
import type { ChatMessage } from '@/domain/records/dialogue';

/**
 * Gives the function that words what stands for a message outside its own card: in a quote, a menu, a copy. A question
 * speaks to the reader, and an option that was chosen for whoever has chosen it. What people write stays as it is.
 */
export function useMessageWording() {
  const forReader = useGenderText();
  const answers = { me: useGenderText('me', 'answer'), partner: useGenderText('partner', 'answer') };
  return ({ from, scenarioSessionId }: Pick<ChatMessage, 'from' | 'scenarioSessionId'>, text: string) => {
    if (from === 'system') return forReader(text);
    return scenarioSessionId ? answers[from](text) : text;
  };
}
