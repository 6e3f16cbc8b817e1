import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { emptyState } from '@/store/emptyState';

/** A pair that hasn't done anything yet, but for the given fields. For tests. */
export function pairState(fields: Partial<PairState> = {}): PairState {
  return {
    ...emptyState,
    hydrated: true,
    selfName: 'Аня',
    partnerName: 'Олег',
    togetherSince: '2024-08-17',
    ...fields,
  };
}

/** A message of the active person, but for the given fields. */
export function chatMessage(fields: Partial<ChatMessage> = {}): ChatMessage {
  return { id: 'm1', from: 'me', text: 'Привет', time: '12:00', ...fields };
}
