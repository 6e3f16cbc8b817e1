import { asWordWithin, memberName, otherPerson } from '@/domain/pair/persons';
import type { GuessGame } from '@/domain/records/games';
import type { PairState, Person } from '@/domain/records/pairState';
import { type GuessRoundView, guessRoundView } from '@/store/games/guessRounds';

export const GUESS_TITLE = 'Кто из нас';

export type PairNames = Pick<PairState, 'activePerson' | 'selfName' | 'partnerName'>;

/** What a round asks about: how it was, how it usually is, or what one would do. */
export type GuessKind = 'memory' | 'habits' | 'situation';

export type GuessPresentation = GuessRoundView & {
  kind: GuessKind;
  /** The question as the guesser reads it on their phone. A situation is quoted, since its «ты» means the partner. */
  guessPrompt: string;
  selfInstruction: string;
  guessInstruction: string;
};

const selfQuestions: Record<GuessKind, string> = {
  memory: ', вспомни, как было у вас.',
  habits: ', как это бывает у вас?',
  situation: ', как поступишь ты?',
};

/** The texts of a round, with the names of the two players put in. */
export function guessPresentation(
  pair: PairNames,
  game: GuessGame,
  index: number = game.index,
): GuessPresentation | null {
  const view = guessRoundView(game, index);
  if (!view) return null;
  const target = playerName(pair, view.target);
  const other = playerName(pair, otherPerson(view.target));
  // Both names are put in at once and by a function, so that nothing in a name is taken for a placeholder.
  const named = (text: string) =>
    asWordWithin(text.replace(/\{target\}|\{other\}/g, (place) => (place === '{target}' ? target : other)));

  const kind = kindOf(view.id);
  const task = kind === 'situation' ? `Угадай, как поступит ${target}.` : `Угадай, как ответит ${target}.`;
  const prompt = named(view.prompt);
  const quoted = prompt.replaceAll('«', '„').replaceAll('»', '“');
  return {
    ...view,
    prompt,
    guessPrompt: kind === 'situation' ? `${target} читает: «${quoted}»`.replace(/\.»$/, '».') : prompt,
    options: view.options.map(named),
    actual: view.actual && named(view.actual),
    guess: view.guess && named(view.guess),
    discussion: view.discussion && named(view.discussion),
    kind,
    selfInstruction: target + selfQuestions[kind],
    guessInstruction: `${other}, твой ход. ${asWordWithin(task)}`,
  };
}

function playerName(pair: PairNames, person: Person): string {
  const name = memberName(pair, person);
  if (!pair.selfName || pair.selfName !== pair.partnerName) return name;
  return name + (person === 'me' ? ' (первый игрок)' : ' (второй игрок)');
}

function kindOf(situationId = ''): GuessKind {
  if (situationId.startsWith('guess-first-date-memory-')) return 'memory';
  return situationId.startsWith('guess-free-time-habits-') ? 'habits' : 'situation';
}

/** Whether the game is at its last question. After it, only the results come. */
export const atEnd = ({ situations, index }: GuessGame) => index === situations.length - 1;
/** Whether the next question is a situation. A collection may also contain other kinds of questions. */
const leadsToSituation = ({ situations, index }: GuessGame) =>
  kindOf(situations[index + 1]?.id) === 'situation';

/** The hint below the question that the partners are to talk about after a round. */
export function discussionHint(game: GuessGame, matched?: boolean): string {
  if (!matched) return 'Обсудите этот вопрос, чтобы лучше узнать друг друга.';
  const onward = leadsToSituation(game) ? 'следующей ситуации.' : 'следующему вопросу.';
  const following = atEnd(game) ? 'результатам.' : onward;
  return `Можете обсудить этот вопрос или перейти к ${following}`;
}

export const nextRoundName = (game: GuessGame): string =>
  leadsToSituation(game) ? 'Следующая ситуация' : 'Следующий вопрос';

export const nextLabel = (game: GuessGame): string =>
  atEnd(game) ? 'Посмотреть результаты' : nextRoundName(game);

export function revealedCard(game: GuessGame, { discussion = '', matched }: GuessPresentation) {
  return { title: discussion, description: discussionHint(game, matched), matched };
}
