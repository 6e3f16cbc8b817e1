import { adultActivityAllowed, withAdultNote } from '@/domain/pair/adultContent';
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
  /** The partner has sent an invitation and waits for this person to join. */
  invited?: boolean;
};

/**
 * What a game on two phones is waiting for. Null while this person has a move to make.
 *
 * @param ownWager the wager that this person has chosen. The game may be the partner's, with another wager
 */
export function guessStatus(pair: PairNames, game: GuessGame, ownWager = ''): GuessStatus | null {
  const me = pair.activePerson;
  const { stage, first, index, wager } = game;
  if (stage === 'invited') {
    const how = 'Каждый играет со своего устройства. После подключения партнёра игра продолжится.';
    if (first === me) {
      const description = withWagerTerms(withAdultNote(how, game.adult), wager);
      return { title: 'Приглашение отправлено', description };
    }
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

/** The partner's own invitation, if they have sent one while this person's invitation waits for them. */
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
