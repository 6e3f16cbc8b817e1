/*
 * Decides which games are answered as question sessions and makes the cards for a new session. The
 * texts come from the pair's own game if one has the given id, otherwise from the built-in lists,
 * and both kinds then pass through `snapshotCard` together with the state. Nothing here changes
 * the state: which question comes next is worked out from the sessions already stored in it.
 */
import { snapshotCard } from '@/domain/activities/answers';
import type { MaterialCard } from '@/domain/catalogue/types';
import type { CustomGame } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import {
  authorQuestions,
  choiceQuestions,
  conversationQuestions,
  intimateQuestions,
  questionAuthor,
} from './texts/questions';

/**
 * Keyed by game id. It also describes games outside `sessionGames`, such as "draw" and "story".
 */
export const scenarioDescriptions: Readonly<Record<string, string>> = {
  question: 'Ответьте отдельно на один вопрос. Оба ответа откроются в диалоге.',
  quiz: 'Выберите ответы за себя и сравните, что каждому хочется сейчас.',
  match: 'Ответьте на три вопроса о ваших планах и привычках.',
  compatibility: 'Обсудите, как каждому хочется жить вместе. Ответы — без оценки совместимости.',
  'author-morva': `Четыре вопроса о желаниях, реакции и времени вдвоём. Автор — ${questionAuthor}.`,
  intimate: 'Ответьте отдельно о желаниях и границах. Оба ответа появятся в вашем диалоге.',
  alive: 'Выберите музыку, заметьте три детали и придумайте новое общее дело.',
  draw: 'Нарисуйте общий момент и отправьте рисунок друг другу.',
  story: 'Выбирайте маршрут вдвоём: поезд, город у воды или вечер дома.',
  guide: 'По очереди расскажите о неделе, выслушайте и выберите одну договорённость.',
  flirt: 'Пройдите пять коротких приглашений к флирту. Любую карточку можно пропустить.',
  dare: 'По очереди попробуйте непривычные роли и озвучьте желания. Без уговоров.',
};

/**
 * `as const` keeps the ids as literal types, so `SessionGameId` follows this list and a new id
 * needs adding only here.
 */
const sessionGames = ['question', 'quiz', 'match', 'compatibility', 'author-morva', 'intimate'] as const;
export type SessionGameId = (typeof sessionGames)[number];

/** Whether both partners answer the game card by card, each on their own phone. */
export function isQuestionScenario(
  state: Pick<PairState, 'scenarioSessions' | 'customGames'>,
  gameId: string,
): boolean {
  // Widened to strings because `includes` on the literal list wouldn't accept an arbitrary
  // `gameId`.
  const builtIn: readonly string[] = sessionGames;
  // One stored session is enough, whatever its state, so a game that has been played this way
  // remains a question game.
  if (builtIn.includes(gameId) || state.scenarioSessions.some((session) => session.gameId === gameId)) {
    return true;
  }
  const custom = state.customGames.find(({ id }) => id === gameId);
  // A game of the pair's own without a kind counts as questions too; only challenges are left out.
  return custom !== undefined && custom.kind !== 'challenges';
}

/** The cards that a new session of the game starts with. */
export function scenarioCards(state: PairState, gameId: string): MaterialCard[] {
  // Looked up first, so a game of the pair's own wins over a built-in one with the same id.
  const custom = state.customGames.find(({ id }) => id === gameId);
  const cards = custom
    ? custom.questions.map((text) => customCard(custom.kind, text))
    : builtInCards(state, gameId);
  // Ids come from the position in this session, so the same question can have another id in
  // another session.
  return cards.map((card, index) => snapshotCard({ ...card, id: `card-${index}` }, state));
}

type CardTexts = Omit<MaterialCard, 'id'>;

function customCard(kind: CustomGame['kind'], text: string): CardTexts {
  if (kind === 'person') return { prompt: text, answerFormat: 'person' };
  if (kind !== 'choices') return { prompt: text };
  // "Чай? | Да |Нет " becomes the prompt "Чай?" with the options "Да" and "Нет". A text without a
  // separator becomes a prompt with an empty list of options.
  const [prompt = '', ...options] = text.split('|').map((part) => part.trim());
  return { prompt, options };
}

function builtInCards({ scenarioSessions }: PairState, gameId: string): readonly CardTexts[] {
  const open = (questions: readonly string[]) => questions.map((prompt) => ({ prompt }));
  switch (gameId) {
    case 'quiz':
      return choiceQuestions;
    case 'match':
    case 'compatibility':
      return choiceQuestions.slice(0, 3);
    case 'author-morva':
      return open(authorQuestions);
    case 'intimate':
      return open(intimateQuestions);
    // Takes "question" and every id not named above, counting the sessions of that same id.
    default: {
      // Every new session asks the next question, whether the sessions before it were finished or not.
      const played = scenarioSessions.filter((session) => session.gameId === gameId).length;
      // With 30 questions, the session after 29 earlier ones gets the last question, and the one
      // after 30 starts again at the first.
      const next = played % conversationQuestions.length;
      return open(conversationQuestions.slice(next, next + 1));
    }
  }
}
