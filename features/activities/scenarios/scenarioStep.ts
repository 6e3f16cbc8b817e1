import { ideasToDiscuss } from '@/domain/activities/ideas';
import { scenarioStepRevealed, scenarioStepSkipped } from '@/domain/activities/questionSteps';
import type { Person } from '@/domain/base/common';
import { localClock } from '@/domain/base/localTime';
import type { MaterialCard } from '@/domain/catalogue/types';
import type { ScenarioSession } from '@/domain/records/sessions';

export type ScenarioStep = NonNullable<ReturnType<typeof scenarioStep>>;

/**
 * One step of a session as one person sees it.
 *
 * @param viewedId the id of the card to show. Without it, the step that the session has come to
 * @param early whether the session's `revealAt` is still to come
 */
export function scenarioStep(
  session: ScenarioSession,
  viewedId: string | undefined,
  person: Person,
  early: boolean,
) {
  const { cards, revealAt } = session;
  const asked = cards.findIndex(({ id }) => id === viewedId);
  const index = viewedId === undefined ? session.index : Math.max(0, asked);
  const card = cards[index];
  if (!card) return undefined;
  const isCurrent = index === session.index;
  return {
    card,
    isCurrent,
    takesAnswers: isCurrent && !session.endedAt,
    progress: `${index + 1} / ${cards.length}`,
    description: describe(session, card),
    ownAnswer: session.answers[card.id]?.[person],
    skipped: scenarioStepSkipped(session, card.id),
    revealed: scenarioStepRevealed(session, card.id),
    /** Shown to a person who has answered, in place of the usual text about waiting for the partner. */
    waiting:
      early && index === 0 ? `Откроется в ${localClock(revealAt)}, когда сюрпризы будут готовы.` : undefined,
  };
}

function describe(session: ScenarioSession, card: MaterialCard): string | undefined {
  if (!card.reactionSourceId) {
    return card.agreement ? 'Подтверди эту формулировку или выбери «Нужно обсудить ещё».' : undefined;
  }
  const ideas = ideasToDiscuss(session, card);
  if (ideas.length === 0) {
    return 'Общих идей для обсуждения пока нет. Ничего пробовать не нужно; можно спокойно закончить сценарий.';
  }
  const lines = ideas.map(({ text }) => `• ${text}`);
  return ['Для обсуждения:', ...lines, '', 'Отметка интереса не означает согласие на действие.'].join('\n');
}
