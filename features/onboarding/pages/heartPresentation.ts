import type { PairState } from '@/domain/records/pairState';
import { type HeartMood, heartIsNew, heartLabels, heartMood } from '@/domain/rewards/points';

export const heartAppearance: Record<HeartMood, string> = {
  quiet: 'Лёд',
  angry: 'Оттаивает',
  sleepy: 'Тепло',
  playful: 'Горячо',
  hot: 'Пылает',
};

export type HeartPresentation = { expression: HeartMood; name: string; description: string };

/** With fewer points, a playful heart is still shown as a sleepy one. */
const PLAYFUL_FROM = 20;

/** How the heart of a pair looks, with its name and description. Somebody without a partner gets a sleepy heart. */
export function heartPresentation(
  state: PairState | null | undefined,
  disconnected = false,
): HeartPresentation {
  if (!state || disconnected) {
    const name = 'Партнёр пока не подключён';
    return { expression: 'sleepy', name, description: `${name}.` };
  }
  if (heartIsNew(state)) {
    return {
      expression: 'sleepy',
      name: 'Начало вашей истории',
      description: 'Пока без общей активности.',
    };
  }
  const mood = heartMood(state);
  const expression = mood === 'playful' && state.activityPoints < PLAYFUL_FROM ? 'sleepy' : mood;
  return { expression, name: heartAppearance[expression], description: heartLabels[expression] };
}
