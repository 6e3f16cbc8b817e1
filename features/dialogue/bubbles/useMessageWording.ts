import { useGenderText } from '@/cloud/account/useGenderText';
import type { ChatMessage } from '@/domain/records/dialogue';

/**
 * Gives the function that words for the reader what stands for a message outside its own card: in a quote, a menu, a
 * copy. What people write themselves stays as it is.
 */
export function useMessageWording() {
  const worded = useGenderText();
  return ({ from, scenarioSessionId }: Pick<ChatMessage, 'from' | 'scenarioSessionId'>, text: string) =>
    from === 'system' || scenarioSessionId ? worded(text) : text;
}
