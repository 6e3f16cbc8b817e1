/*
 * Chooses the texts for the end of a completed session. The summary follows the first rule that
 * fits: a card with an agreement, then a task, then steps or questions. The advice below it
 * depends only on the task's id.
 */
import { scenarioAgreement } from '@/domain/activities/answers';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { ActivityOutcome } from './ActivityCompletion';

/** What to do after a task of the day, by the id of the task. */
const reinforcements = new Map<string | undefined, string>([
  [
    'notice',
    'Расскажите, почему этот поступок был важен. Когда внимание получает отклик, его хочется проявлять снова.',
  ],
  ['want', 'Выберите одно желание и обсудите первый шаг. Спросите, как можете поддержать друг друга.'],
  [
    'evening',
    'Найдите в ваших ответах то, на что готовы оба. Договоритесь об одном небольшом действии на этот вечер.',
  ],
  [
    'repeat',
    'Выберите, какой момент повторить и когда. У вас уже есть повод снова провести время так, как вам нравится.',
  ],
]);
/**
 * Stands in for sessions without a `taskId` and for ids that have no entry above.
 */
const curiosity =
  'Любопытство друг к другу помогает сближаться. Выберите один ответ и спросите: «Расскажешь больше?»';

/** The texts on the last page of a session that the two have completed. */
export const scenarioOutcome = (session: ScenarioSession): ActivityOutcome => ({
  summary: summaryOf(session),
  reinforcement: reinforcements.get(session.taskId) ?? curiosity,
});

function summaryOf(session: ScenarioSession): string {
  const { cards, activityKind } = session;
  // Comes before the check for a task, so a task with even one agreement card tells whether the
  // two have agreed.
  if (cards.some((card) => card.agreement)) {
    return scenarioAgreement(session)
      ? 'Вы оба подтвердили договорённость. Ответы и точная формулировка сохранены.'
      : 'Ответы сохранены. Общая договорённость пока не принята: обсудите, что хочется изменить.';
  }
  if (activityKind === 'task') return 'Оба ответа на задание сохранены.';
  // Both numbers are the count of cards, since the session is complete: one card gives `1 из 1.`
  const all = `${cards.length} из ${cards.length}.`;
  return cards.some((card) => card.answerFormat === 'action')
    ? `Вы прошли все шаги: ${all}`
    : `Вы оба ответили на все вопросы: ${all}`;
}
