import { scenarioStepRevealed } from '@/domain/activities/questionSteps';
import { byId } from '@/domain/base/byId';
import {
  myNuancesAnswered,
  myNuancesAnswerText,
  myNuancesIntro,
  myNuancesQuestions,
  myNuancesSessionId,
} from '@/domain/questionnaire/questionnaire';
import type { PairState, Person } from '@/domain/records/pairState';
import type { CardNavigation } from '@/ui/activity/cardNavigation';
import type { Questionnaire } from './useQuestionnaire';

/** The text of the intro. It says who will see the answers, by name if the partner has one. */
export function introFor(partnerName: string): string {
  const name = partnerName.trim();
  if (!name || /^партн[её]р$/.test(name.toLowerCase())) return myNuancesIntro;
  return myNuancesIntro.replace('Ответы увидит партнёр', () => `Ответы увидит ${name}`);
}

/**
 * By question: what somebody has answered in their questionnaire, or else has written under its card in the dialogue,
 * once that is open to both.
 */
export const answersOf = (
  { personalNuances, scenarioSessions }: Pick<PairState, 'personalNuances' | 'scenarioSessions'>,
  person: Person,
  gender?: string | null,
) =>
  myNuancesQuestions.map(({ id }, index) => {
    const answer = personalNuances[person]?.answers[index];
    if (answer && myNuancesAnswered(answer)) return myNuancesAnswerText(answer, index, gender);
    const session = byId(scenarioSessions, myNuancesSessionId(id));
    return session && scenarioStepRevealed(session, id) ? session.answers[id]?.[person] : undefined;
  });

export function questionCard(index: number) {
  const question = myNuancesQuestions[index];
  return question && { title: question.prompt, category: 'discover', kindLabel: 'Анкета' };
}

/** The first time, only an answer leads to the next question. A person who changes saved answers can also swipe. */
export function questionNavigation({ own, saving, index, answer, goTo }: Questionnaire): CardNavigation {
  const count = myNuancesQuestions.length;
  const free = own !== undefined && !saving;
  const canPrevious = free && index > 0;
  // A question without an answer can't be swiped away: `readMyNuancesDraft` would bring it straight back.
  const canNext = free && index < count - 1 && myNuancesAnswered(answer);
  return {
    canPrevious,
    canNext,
    previous: canPrevious ? () => goTo(index - 1) : undefined,
    next: canNext ? () => goTo(index + 1) : undefined,
    stackPosition: index,
    previousCount: index,
    nextCount: count - 1 - index,
    showHint: false,
    progress: `${index + 1} / ${count}`,
    series: {
      title: 'Три вопроса о себе',
      index,
      count,
      completed: myNuancesQuestions.map((_, place) => place <= index),
    },
    previousPreview: questionCard(index - 1),
    nextPreview: questionCard(index + 1),
  };
}
