import manifest from '@/assets/practices/calm-after-conflict/manifest.json';
import { minutesAndSeconds } from '@/domain/base/numbers';
import type { PracticeStep } from '@/store/rewards/calmPractice';

export const practiceSensations = ['Напряжение', 'Жар', 'Холод', 'Дрожь', 'Скованность'];

const NAMELESS = 'Трудно назвать';
export const practiceFeelings = ['Злость', 'Грусть', 'Страх', 'Стыд', 'Вина', NAMELESS];

export const practiceResults = ['Заметно спокойнее', 'Немного спокойнее', 'Пока без изменений'];

/** The chosen feelings in one text. «Трудно назвать» names no feeling, so «Мне сейчас тяжело» takes its place. */
export const feelingsInWords = (chosen: readonly string[]): string =>
  chosen.map((feeling) => (feeling === NAMELESS ? 'Мне сейчас тяжело' : feeling)).join(', ');

/**
 * Whether the person can go on to the next step. In one step they have to name a feeling and confirm it first. The last
 * step is left by «Закончить».
 */
export function practiceCanAdvance(
  { response }: Pick<PracticeStep, 'response'>,
  feelingText: string,
  confirmedFeeling: string,
): boolean {
  if (response !== 'feeling') return response !== 'result';
  return feelingText.trim() !== '' && feelingText.trim() === confirmedFeeling;
}

const clips: Record<string, { seconds: number } | undefined> = manifest;

/** The length of a step's recording, which is known before the recording has been loaded. */
export const practiceAudioSeconds = (stepId: string): number => clips[stepId]?.seconds ?? 0;

/** Such as "1:15". */
export function practiceDuration(seconds: number): string {
  return minutesAndSeconds(Math.max(0, Math.round(seconds)));
}
