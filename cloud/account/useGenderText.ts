import { createContext, useCallback, useContext } from 'react';
import type { Person } from '@/domain/base/common';
import { type Gender, genderText, type ReaderWording } from '@/domain/language/wording';

/** What texts need to know of their reader and of the partner. */
export type TextGender = {
  role: Person;
  gender?: Gender;
  partnerGender?: Gender;
  name?: string | null;
  partnerName?: string | null;
};

export const TextGenderContext = createContext<TextGender>({ role: 'me' });

/**
 * Gives the function that fits an authored text to its reader: it chooses the endings by gender, as in "готов(а)", and
 * puts in the partner's name.
 *
 * @param person the one whom the text addresses, or whose answer it is. By default the reader
 */
export function useGenderText(
  person?: Person,
  mode: ReaderWording['mode'] = 'question',
): <Text extends string | null | undefined>(text: Text) => Text extends string ? string : Text {
  const { role, gender, partnerGender, name, partnerName } = useContext(TextGenderContext);
  const isReader = person === undefined || person === role;
  return useCallback(
    (text) =>
      genderText(
        text,
        isReader
          ? { mode, gender, partnerGender, partnerName }
          : { mode, gender: partnerGender, partnerGender: gender, partnerName: name },
      ),
    [isReader, mode, gender, partnerGender, name, partnerName],
  );
}
