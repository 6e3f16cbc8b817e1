import { memberName, otherPerson } from '@/domain/pair/persons';
import type { AliasGame, AliasTurn } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import { ALIAS_TURN_MS, aliasNeedsBlitz, aliasPerson, MAIN_TURNS } from '@/store/games/aliasGame';
import { aliasWordLabel } from '@/store/games/ownAliasWords';
import type { CardNavigation } from '@/ui/activity/cardNavigation';

export const ALIAS_TITLE = 'С полуслова';

export const isBlitz = ({ turn }: AliasGame): boolean => turn >= MAIN_TURNS;

/** How many whole seconds of the minute are left. `passed` is in milliseconds. */
export const secondsLeft = (passed: number): number => Math.ceil((ALIAS_TURN_MS - withinTurn(passed)) / 1000);

export const withinTurn = (passed: number): number => Math.min(Math.max(passed, 0), ALIAS_TURN_MS);

export type AliasTurnView = {
  title: string;
  description?: string;
  eyebrow?: string;
  /** The title of the button that leads on. While the words are being explained there is none. */
  button?: string;
};

/** What the card says in each phase of a turn. */
export function aliasTurnView(
  pair: Pick<PairState, 'activePerson' | 'selfName' | 'partnerName'>,
  game: AliasGame,
  { words, own, marks, elapsed = 0 }: AliasTurn,
): AliasTurnView {
  const explainer = memberName(pair, aliasPerson(game));
  const guesser = memberName(pair, otherPerson(aliasPerson(game)));
  const blitz = isBlitz(game);

  if (game.phase === 'ready') {
    const task = blitz ? 'Блиц: объясни одно слово как можно быстрее.' : 'На объяснение – одна минута.';
    return {
      title: `${explainer}, твой ход`,
      description: `${explainer}, возьми устройство. ${guesser} угадывает вслух. ${task}`,
      button: blitz ? 'Начать блиц' : 'Начать минуту',
    };
  }
  if (game.phase === 'running') {
    return {
      title: aliasWordLabel(words[marks.length] ?? ''),
      eyebrow: `${explainer} объясняет${own.includes(marks.length) ? ' · ♥ Ваше слово' : ''}`,
    };
  }
  if (aliasNeedsBlitz(game)) {
    return {
      title: 'Ничья. Решит блиц',
      description: 'Каждый объяснит одно слово. Кто справится быстрее, тот победит.',
      button: 'Перейти к блицу',
    };
  }
  const guessed = marks.filter((mark) => mark === 'correct').length;
  const time =
    blitz && marks[0] === 'correct' ? `\nВремя: ${(elapsed / 1000).toFixed(1).replace('.', ',')} с` : '';
  const decided = game.turn >= MAIN_TURNS - 1 && game.turn % 2 === 1;
  return {
    title: `${explainer}, ход окончен`,
    description: `Угадано слов: ${guessed}${time}`,
    button: decided ? 'Посмотреть результат' : 'Дальше',
  };
}

/**
 * Where the shown card is in the stack. A turn takes 11 places, for its ten words and its result. `canNext` isn't set,
 * so that the players can't swipe the cards away: only the buttons lead on.
 */
export function aliasNavigation({ turn, turns, phase }: AliasGame): CardNavigation {
  const { words = [], marks = [] } = turns[turn] ?? {};
  return {
    collectionTitle: ALIAS_TITLE,
    series: {
      index: Math.min(turn, MAIN_TURNS - 1),
      count: MAIN_TURNS,
      completed: turns.slice(0, MAIN_TURNS).map(({ elapsed }) => elapsed !== undefined),
    },
    stackPosition: turn * 11 + marks.length,
    nextCount: phase === 'turn-result' ? 0 : words.length - marks.length - 1,
  };
}
