import { type ReactNode, useMemo } from 'react';
import { useAccount } from './useAccount';
import { TextGenderContext } from './useGenderText';

/** Lets texts speak to the person who is signed in, and of their partner. */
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
