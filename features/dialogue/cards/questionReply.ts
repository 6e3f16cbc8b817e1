import { longestAnswer, validActivityAnswer } from '@/domain/activities/answers';
import { questionCategory } from '@/domain/activities/questionCategories';
import { questionDialogueView } from '@/domain/activities/questionSteps';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import type { ChatReplyQuote } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';

export type QuestionReply =
  | { kind: 'message' }
  | {
      kind: 'answer';
      action: { type: 'SCENARIO_ANSWER'; id: string; cardId: string; person: Person; answer: string };
    }
  | { kind: 'blocked'; reason: string };

/** Whether a reply is an ordinary message, or the answer to the question whose card it quotes. */
export function questionReply(
  state: PairState,
  quote: Pick<ChatReplyQuote, 'id'> | null | undefined,
  text: string,
): QuestionReply {
  const question = quote && openQuestion(state, quote.id);
  if (!question) return { kind: 'message' };

  const { session, card } = question;
  if (questionCategory(session.questionCategory)?.adult && !adultActivityAllowed(state)) {
    return { kind: 'blocked', reason: 'Включи «Показывать 18+» в профиле.' };
  }
  const answer = text.trim();
  if (validActivityAnswer(card, answer, session)) {
    const person = state.activePerson;
    return {
      kind: 'answer',
      action: { type: 'SCENARIO_ANSWER', id: session.id, cardId: card.id, person, answer },
    };
  }
  const reason =
    answer.length > longestAnswer
      ? 'Ответ должен быть не длиннее 3000 символов.'
      : 'Для этого вопроса нужен другой формат ответа. Открой карточку.';
  return { kind: 'blocked', reason };
}

/**
 * The question that a message shows, if this person can answer it by a reply to the message. That isn't possible in a
 * session of several cards, or in one where only one partner answers.
 */
function openQuestion(state: PairState, messageId: string) {
  const message = state.messages.find(({ id }) => id === messageId);
  if (message?.from !== 'system' || message.forwardedFrom || !message.scenarioSessionId) return undefined;

  const session = state.scenarioSessions.find(({ id }) => id === message.scenarioSessionId);
  if (!session || session.interaction === 'one-way' || session.cards.length !== 1) return undefined;
  const view = questionDialogueView(state, message);
  if (view?.kind !== 'question' || !view.requiresAnswer) return undefined;

  const card = session.cards[session.index];
  if (session.endedAt || card?.id !== view.stepId || card.agreement) return undefined;
  return { session, card };
}
