import type { PairState } from '@/domain/records/pairState';
import { rubyDay } from '@/domain/rewards/rubies';
import { calmPractice } from './calmPractice';
import { awardRubySession } from './rubyAwards';

export const knownPractice = (id: unknown): boolean => id === calmPractice.id;

/** Pays for a practice, at most once a day: the day is part of the key under which it is paid. */
export function completePracticeReward(state: PairState, practiceId: string, at: number): PairState {
  if (!knownPractice(practiceId)) return state;
  const session = `practice:${practiceId}:${rubyDay(state, at)}`;
  return awardRubySession(state, session, `Практика · ${calmPractice.title}`, at);
}
