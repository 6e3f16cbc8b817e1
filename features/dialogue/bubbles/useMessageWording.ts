import { useGenderText } from '@/cloud/account/useGenderText';
import { inFormOf, type Told } from '@/store/dialogue/messageTexts';

/** Gives the function that words a message for its reader: in its bubble, a quote, a menu, a copy. */
export function useMessageWording() {
  const forReader = useGenderText();
  return (message: Told, text: string) => inFormOf(forReader, message, text);
}
