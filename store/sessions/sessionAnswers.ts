import { answerLabel, skippedAnswer } from '@/domain/activities/answers';
import { scenarioStepRevealed } from '@/domain/activities/questionSteps';
import { otherPerson } from '@/domain/pair/persons';
import type { Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';

/** The answers to a card as a person sees them. Until both have answered, that is only their own. */
export function scenarioAnswersFor(
  session: ScenarioSession,
  cardId: string,
  viewer: Person,
): Partial<Record<Person, string>> {
  const card = session.cards.find(({ id }) => id === cardId);
  const answers = session.answers[cardId] ?? {};
  const shown = (person: Person) => {
    const answer = answers[person];
    return answer && { [person]: card ? answerLabel(card, answer) : answer };
  };
  if (scenarioStepRevealed(session, cardId)) return { ...shown(viewer), ...shown(otherPerson(viewer)) };
  return answers[viewer] === skippedAnswer ? {} : { ...shown(viewer) };
}

/** Whether the session came to its end, and both can read the answers to every card. */
export function completedScenario(session: ScenarioSession): boolean {
  const { endedAt, cancelledAt, cards } = session;
  if (!endedAt || cancelledAt || cards.length === 0) return false;
  return cards.every(({ id }) => scenarioStepRevealed(session, id));
}

/** How an activity went whose cards the partners only marked as done. */
export function markedActivityOutcome(done: number, total: number): { title: string; summary: string } {
  const summary = `Отмечено выполненными: ${done} из ${total}.`;
  if (done >= total) return { title: done ? 'Задание пройдено' : 'Карточки просмотрены', summary };
  return {
    title: done ? 'Задание пройдено частично' : 'Карточки просмотрены',
    summary: `${summary} Пропущено: ${total - done}.`,
  };
}
