import { skippedAnswer, validActivityAnswer } from '@/domain/activities/answers';
import { serverNow } from '@/domain/base/clocks';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { hasRubies, RUBY_ANSWERS, rubyDay } from '@/domain/rewards/rubies';
import { isUnpaid } from './pastRewards';
import { awardRubySession, rubySessionDayKey, withCounts } from './rubyAwards';

/** The partner who is the first to answer three different questions on a day earns a bonus. */

export const ACTIVITY_BONUS_LABEL = '3 ответа или действия за день';
const ANSWERS = 3;

const dayKey = (state: PairState, at: number) => `ruby:answers:${rubyDay(state, at)}:`;

function answeredMaterials(state: PairState, at: number): Set<string> {
  const ofDay = dayKey(state, at);
  const ofPerson = `:${state.activePerson}:`;
  const materials = new Set<string>();
  for (const key of Object.keys(state.rewardCounts)) {
    const place = key.startsWith(ofDay) ? key.indexOf(ofPerson, ofDay.length) : -1;
    if (place >= 0) materials.add(key.slice(place + ofPerson.length));
  }
  return materials;
}

/** How many of the three answers for the bonus the active person has given that day. More than three count as three. */
export function activityBonusProgress(state: PairState, at: number = serverNow()): number {
  return Math.min(ANSWERS, answeredMaterials(state, at).size);
}

/** One bonus a day is for both: whoever has three answers first earns it. */
export const isActivityBonusPaid = (state: PairState, at: number): boolean =>
  Boolean(state.rewardCounts[rubySessionDayKey(state, 'activity', at)]);

/** If the session is a single question, counts the active person's answer to it towards the bonus of the day. */
export function recordActivityAnswer(state: PairState, session: ScenarioSession, at: number): PairState {
  const { activityKind, taskDay, cancelledAt, cards, answers } = session;
  const [card, ...others] = cards;
  if (!hasRubies(state) || isUnpaid(state, at) || activityKind !== 'question' || taskDay || cancelledAt)
    return state;
  if (!card || others.length > 0) return state;
  const material = catalogueMaterial(session.rewardGameId ?? session.gameId);
  if (material?.date || material?.format === 'scenario') return state;

  const { activePerson: person } = state;
  const answer = answers[card.id]?.[person];
  if (!answer || answer === skippedAnswer || !validActivityAnswer(card, answer, session)) return state;

  const answered = answeredMaterials(state, at);
  const subject = material?.id ?? card.id;
  if (answered.size >= ANSWERS || answered.has(subject)) return state;
  const key = `${dayKey(state, at)}all:${person}:${subject}`;
  const counted = withCounts(state, { [key]: 1 });
  if (answered.size + 1 < ANSWERS) return counted;
  const bonus = `activity-three:${rubyDay(state, at)}:${person}`;
  return awardRubySession(counted, bonus, ACTIVITY_BONUS_LABEL, at, undefined, RUBY_ANSWERS);
}
