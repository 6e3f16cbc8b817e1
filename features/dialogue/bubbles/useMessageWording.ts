import { useGenderText } from '@/cloud/account/useGenderText';
import { inFormOf, type Told } from '@/store/dialogue/messageTexts';

/**
 * Returns a function for the text of a message in a bubble, a quote, a menu or a copy. It puts what the application's
 * authors have written into the form for the reader's gender. What people have typed stays as it is.
 */
export function useMessageWording() {
  const forReader = useGenderText();
  return (message: Told, text: string) => inFormOf(forReader, message, text);
}
