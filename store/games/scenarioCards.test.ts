/*
 * Covers how a session gets its cards and which games are answered on both phones. The shared
 * state has three games of the pair's own, one for each way of treating them, and `played` adds
 * earlier sessions to it.
 */
import type { CustomGame } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { pairState } from '@/store/testing/pairState';
import { isQuestionScenario, scenarioCards } from './scenarioCards';
import { conversationQuestions } from './texts/questions';

const custom = (id: string, kind: CustomGame['kind'], ...questions: string[]): CustomGame => ({
  id,
  title: id,
  author: 'Оля',
  kind,
  questions,
});
/**
 * The uneven spaces around the separators are deliberate: the expected prompts and options have
 * none.
 */
const state = pairState({
  customGames: [
    custom('tea', 'choices', 'Чай? | Да |Нет ', 'Кофе '),
    custom('who', 'person', 'Кто проспит?'),
    custom('dares', 'challenges', 'Спой'),
  ],
});
/**
 * The sessions are cancelled, to show that unfinished ones count too. `fill` puts the same object
 * in every place, which is enough as the sessions are only read.
 */
const played = (times: number, gameId = 'question'): PairState => ({
  ...state,
  scenarioSessions: Array<ScenarioSession>(times).fill({
    id: 'session',
    gameId,
    title: '',
    createdAt: 1,
    cards: [],
    index: 0,
    answers: {},
    cancelledAt: 2,
  }),
});

test('every session of "Спроси меня" asks the next question, and after the last the first again', () => {
  const count = conversationQuestions.length;
  // With as many sessions as there are questions, the remainder is 0 and the first question
  // returns.
  const asked = [0, 1, count].map((times) => scenarioCards(played(times), 'question'));
  expect(asked).toEqual([0, 1, 0].map((index) => [{ id: 'card-0', prompt: conversationQuestions[index] }]));
});

test("the pair's own games become cards of their kind", () => {
  expect(scenarioCards(state, 'tea')).toEqual([
    { id: 'card-0', prompt: 'Чай?', options: ['Да', 'Нет'] },
    { id: 'card-1', prompt: 'Кофе', options: [] },
  ]);
  // The game's text gives only the prompt. The options and names are added when the card is made
  // for this state.
  expect(scenarioCards(state, 'who')).toEqual([
    {
      id: 'card-0',
      prompt: 'Кто проспит?',
      answerFormat: 'person',
      options: ['me', 'partner'],
      personLabels: { me: 'Аня', partner: 'Олег' },
    },
  ]);
});

test('games that are answered on both phones', () => {
  const answered = ['quiz', 'tea', 'dares', 'story', 'unknown'].map((id) => isQuestionScenario(state, id));
  expect(answered).toEqual([true, true, false, false, false]);
  // "story" isn't a question game by itself, but a single stored session makes it one.
  expect(isQuestionScenario(played(1, 'story'), 'story')).toBe(true);
});
