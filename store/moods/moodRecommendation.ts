import { serverNow } from '@/domain/base/clocks';
import { moodRules } from '@/domain/moods/moodVocabulary';
import { memberName, persons } from '@/domain/pair/persons';
import { seededDraws } from '@/domain/recommendation/randomDraws';
import { recommendationOrder, recommendationPriorities } from '@/domain/recommendation/recommendationOrder';
import type { PairState } from '@/domain/records/pairState';
import { currentMood } from './currentMood';
import { moodCandidates, moodContext } from './moodCandidates';
import type { MoodCandidate } from './moodMaterials';

export type MoodRecommendation = {
  context: string;
  candidate: MoodCandidate | null;
  count: number;
};

/** The one thing that the pair is recommended for its two moods: the same on both phones. */
export function moodRecommendation(state: PairState, time: number = serverNow()): MoodRecommendation {
  const context = moodContext(state, time);
  const ranked = moodCandidates(state, time);
  const candidates = asksForSomething(state, time) ? byNeeds(state, time, context, ranked) : ranked;
  const { moodRotation } = state;
  const index = moodRotation.context === context ? moodRotation.index : 0;
  return {
    context,
    candidate: candidates[index % candidates.length] ?? null,
    count: candidates.length,
  };
}

/**
 * Whether the candidates are ordered by what the two need now. They aren't if one of the two has a mood that only older
 * versions offer.
 */
function asksForSomething(state: PairState, time: number): boolean {
  const current = persons.every((person) => {
    const mood = currentMood(state, person, time);
    return !mood || moodRules.some(({ value }) => value === mood.value);
  });
  return current && recommendationPriorities(state, time) !== null;
}

/** Only the catalogue's candidates, in the order of what the two need now. */
function byNeeds(
  state: PairState,
  time: number,
  context: string,
  candidates: readonly MoodCandidate[],
): MoodCandidate[] {
  const byKey = new Map(candidates.map((candidate) => [candidate.key, candidate]));
  return recommendationOrder(state, time, seededDraws(context), { strict: true }).flatMap(
    // Keys of candidates end in a colon, after which the id of a list item may follow.
    (key) => byKey.get(`${key}:`) ?? [],
  );
}

export function moodSuggestionText(
  state: Pick<PairState, 'activePerson' | 'selfName' | 'partnerName'>,
  { ref, title, profile, preparationBy, replay }: MoodCandidate,
): string {
  if (preparationBy === state.activePerson) {
    return `Предложи «${title}». Подготовку возьми на себя; партнёр сможет просто присоединиться.`;
  }
  if (preparationBy) {
    return `Предложи «${title}». Подготовкой займётся ${memberName(state, preparationBy)}, если согласится.`;
  }
  if (profile.sexual) {
    return `Оба в настроении. Предложить «${title}»? Перед началом ещё раз проверьте, что обоим хочется.`;
  }
  if (ref.kind === 'memory') return 'Откройте общий кадр и вспомните, что было в тот день.';
  if (ref.kind === 'check' && profile.gentle) {
    return `В вашем списке — «${title}». Предложить спокойный вечер рядом?`;
  }
  if (ref.kind === 'wish') {
    return `В общих желаниях — «${title}». Предложи выбрать время и попробовать вместе.`;
  }
  if (ref.kind === 'event') return `У вас уже есть план «${title}». Сверьте время и кто за что берётся.`;
  if (replay) return `В истории — «${title}». Можно выбрать на сегодня, если обоим хочется.`;
  return `На сегодня — «${title}». Предложи попробовать в вашем темпе.`;
}
