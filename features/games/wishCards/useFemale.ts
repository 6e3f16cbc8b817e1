import { useContext } from 'react';
import { TextGenderContext } from '@/cloud/account/useGenderText';
import type { Person } from '@/domain/base/common';

/** Whether verbs about this one of the two take the feminine form. */
export function useFemale(person: Person): boolean {
  const { role, gender, partnerGender } = useContext(TextGenderContext);
  return (person === role ? gender : partnerGender) === 'female';
}
