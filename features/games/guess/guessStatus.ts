import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { memberName } from '@/domain/pair/persons';
import type { GuessGame } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import { withWagerTerms } from '@/features/games/common/wagerTerms';
import { isOver } from '@/store/games/guessGame';
import { guessTarget } from '@/store/games/guessRounds';
import { atEnd, nextRoundName, type PairNames } from './guessPresentation';

export type GuessStatus = {
  title: string;
  description: string;
  /** It is the partner who waits, for this person to join. */
  invited?: boolean;
};

/**
 * Why a game on two phones stands still on this one. Nothing while there is a move to make.
 *
 * @param ownWager what this person wanted to play for
 */
export function guessStatus(pair: PairNames, game: GuessGame, ownWager = ''): GuessStatus | null {
  const me = pair.activePerson;
  const { stage, first, index, wager } = game;
  if (stage === 'invited') {
    const how = 'Каждый играет со своего устройства. После подключения партнёра игра продолжится.';
    if (first === me) return { title: 'Приглашение отправлено', description: withWagerTerms(how, wager) };
    return {
      title: `${memberName(pair, first)} приглашает сыграть`,
      description: withWagerTerms(how, wager, ownWager),
      invited: true,
    };
  }
  if (stage === 'reveal') {
    if (!game.nextReady?.includes(me)) return null;
    return {
      title: 'Ждём партнёра',
      description: `${atEnd(game) ? 'Результаты откроются' : `${nextRoundName(game)} откроется`}, когда партнёр будет готов.`,
    };
  }
  const round = game.rounds[index];
  const own = guessTarget(game, index) === me ? round?.actual : round?.guess;
  if (own === undefined && !round?.submitted?.includes(me)) return null;
  return { title: 'Выбор сохранён', description: 'Ответ скрыт до выбора партнёра.' };
}

/** To what the partner invites, while this person waits for them in a game of their own. */
export function partnerInvitation(state: PairState, waiting: GuessGame): GuessGame | undefined {
  if (waiting.stage !== 'invited' || waiting.first !== state.activePerson) return undefined;
  return state.guessGames.findLast(
    (game) =>
      game.stage === 'invited' &&
      !isOver(game) &&
      game.first !== waiting.first &&
      (!game.adult || adultActivityAllowed(state)),
  );
}
