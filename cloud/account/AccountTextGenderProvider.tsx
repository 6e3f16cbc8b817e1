import { type ReactNode, useMemo } from 'react';
import { useAccount } from './useAccount';
import { TextGenderContext } from './useGenderText';

/** Gives `useGenderText` the names and genders of the signed-in person and their partner. */
export function AccountTextGenderProvider({ children }: { children: ReactNode }) {
  const { profile, pair } = useAccount().snapshot ?? {};
  const value = useMemo(
    () => ({
      role: pair?.role ?? ('me' as const),
      gender: profile?.gender,
      partnerGender: pair?.partner?.gender,
      name: profile?.nickname,
      partnerName: pair?.partner?.nickname,
    }),
    [profile, pair],
  );
  return <TextGenderContext value={value}>{children}</TextGenderContext>;
}
