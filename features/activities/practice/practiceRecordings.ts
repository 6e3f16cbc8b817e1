import type { SoundSource } from '@/platform/sound/soundTypes';

/** The recordings by the ids of the steps. `assets/source/narrate.ts` makes them. */
export const practiceRecordings: Record<string, SoundSource | undefined> = {
  preparation: require('@/assets/practices/calm-after-conflict/preparation.mp3'),
  explanation: require('@/assets/practices/calm-after-conflict/explanation.mp3'),
  body: require('@/assets/practices/calm-after-conflict/body.mp3'),
  movement: require('@/assets/practices/calm-after-conflict/movement.mp3'),
  breathing: require('@/assets/practices/calm-after-conflict/breathing.mp3'),
  feeling: require('@/assets/practices/calm-after-conflict/feeling.mp3'),
  completion: require('@/assets/practices/calm-after-conflict/completion.mp3'),
};
