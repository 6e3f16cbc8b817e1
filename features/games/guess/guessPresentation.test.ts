/*
 * These tests run the texts of the guessing game through its pure functions, with one fixed pair
 * and small games built by hand. The id of a situation goes in, and the wording, the labels and
 * the hints that come out are compared with whole Russian sentences. No state is shared between
 * the tests beyond constants, so their order doesn't matter.
 */
import type { GuessGame } from '@/domain/records/games';
import { discussionHint, guessPresentation, nextLabel } from './guessPresentation';
import { guessStatus } from './guessStatus';

const pair = { activePerson: 'me', selfName: 'Аня', partnerName: 'Олег' } as const;
const situation = {
  prompt: '{other} спит. А {target}?',
  options: ['Да', 'Как {other}'],
  discussion: '{target}?',
};
/**
 * The same id stands in both rounds, so the wording for the current question and for the next one
 * comes from one kind. In round 0 the partner is the one asked about, and in round 1 it is this
 * person. The cast lets the fields that a test doesn't need stay out.
 */
const about = (id: string) =>
  ({
    first: 'partner',
    index: 0,
    situations: [
      { id, ...situation },
      { id, ...situation },
    ],
    rounds: [{ actual: 1, guess: 0 }, {}],
  }) as GuessGame;

test.each([
  ['guess-home-1', 'Олег, как поступишь ты?', 'поступит Олег.', 'Следующая ситуация', 'следующей ситуации.'],
  [
    'guess-first-date-memory-1',
    'Олег, вспомни, как было у вас.',
    'ответит Олег.',
    'Следующий вопрос',
    'вопросу.',
  ],
  [
    'guess-free-time-habits-1',
    'Олег, как это бывает у вас?',
    'ответит Олег.',
    'Следующий вопрос',
    'вопросу.',
  ],
])('the id %s chooses the wording', (id, selfInstruction, task, label, hint) => {
  const game = about(id);
  expect(guessPresentation(pair, game)).toMatchObject({
    selfInstruction,
    guessInstruction: `Аня, твой ход. Угадай, как ${task}`,
  });
  expect(nextLabel(game)).toBe(label);
  expect(discussionHint(game, true)).toContain(hint);
});

test('in a collection of both, what comes next has its own name', () => {
  // The second id shares the beginning "guess-free-time-" with the habits but lacks "habits-", so
  // it must count as a situation.
  const [habit, other] = [about('guess-free-time-habits-1'), about('guess-free-time-1')];
  // The index is 0, so the first situation of `next` lands at index 1, which is where the label
  // looks for what follows.
  const following = (game: GuessGame, next: GuessGame) =>
    nextLabel({ ...game, situations: [...game.situations.slice(0, 1), ...next.situations] });
  expect([following(other, habit), following(habit, other)]).toEqual([
    'Следующий вопрос',
    'Следующая ситуация',
  ]);
});

test('after the last question come the results, and no other question', () => {
  // Index 1 is the last of two situations. There is no id after it, and a missing id counts as a
  // situation, so the check for the end has to come first.
  const last: GuessGame = { ...about('guess-home-1'), index: 1, stage: 'reveal', nextReady: ['me'] };
  const words = [nextLabel(last), discussionHint(last, true), guessStatus(pair, last)?.description];
  expect(words).toEqual([
    'Посмотреть результаты',
    'Можете обсудить этот вопрос или перейти к результатам.',
    'Результаты откроются, когда партнёр будет готов.',
  ]);
});

test('on a phone of their own the guesser reads of the other one, and not of themselves', () => {
  // The prompt has quotation marks of its own. Inside the outer quotation they become „ and “, and
  // the final full stop moves behind the closing mark.
  const prompt = '{other} дарит тебе носки. «Тёплые!» Ты молчишь.';
  const [round] = about('guess-home-1').situations;
  const game = { ...about('guess-home-1'), situations: [{ ...round, prompt }] } as GuessGame;
  expect(guessPresentation(pair, game)?.guessPrompt).toBe(
    'Олег читает: «Аня дарит тебе носки. „Тёплые!“ Ты молчишь».',
  );
  expect(guessPresentation(pair, about('guess-free-time-habits-1'))?.guessPrompt).toBe('Аня спит. А Олег?');
});

test('names go in as they are, and equal ones are told apart', () => {
  // As a plain replacement string, "$&" would insert the matched placeholder, and a second pass
  // would replace the name "{other}" once more.
  const odd = { ...pair, selfName: '$&', partnerName: '{other}' };
  expect(guessPresentation(odd, about('a'))).toMatchObject({
    prompt: '$& спит. А {other}?',
    actual: 'Как $&',
    discussion: '{other}?',
  });
  const alone = guessPresentation({ ...pair, partnerName: '' }, about('a'));
  expect(alone?.guessInstruction).toBe('Аня, твой ход. Угадай, как поступит партнёр.');
  // Round 1 asks about this person, so the first player takes the place of {target} and the second
  // that of {other}.
  const namesakes = { ...pair, selfName: 'Саша', partnerName: 'Саша' };
  expect(guessPresentation(namesakes, about('a'), 1)?.prompt).toBe(
    'Саша (второй игрок) спит. А Саша (первый игрок)?',
  );
});
