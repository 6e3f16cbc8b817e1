import type { IndexedMaterial } from '@/domain/catalogue/types';
import type { ScenarioSession } from '@/domain/records/sessions';

/** A material that "me" has answered as a single question. */
export function answeredSession(
  { id, prompt }: Pick<IndexedMaterial, 'id' | 'prompt'>,
  createdAt: number,
  fields: Partial<ScenarioSession> = {},
): ScenarioSession {
  return {
    id: `answered-${id}`,
    gameId: `single-question:${id}`,
    rewardGameId: id,
    activityKind: 'question',
    title: '',
    cards: [{ id, prompt }],
    index: 0,
    answers: { [id]: { me: 'Да' } },
    createdAt,
    ...fields,
  };
}
