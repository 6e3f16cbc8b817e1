import { upsertDialogueEvent } from '@/domain/dialogue/dialogueEvents';
import { placeOfEvent } from '@/domain/dialogue/messages';
import { cutText } from '@/domain/language/cutText';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { TableGame } from '@/domain/records/games';
import type { PairState, Person } from '@/domain/records/pairState';

/** Before a game the partners may agree on a wish that the loser fulfils for the winner. */

export const WAGER_LIMIT = 240;
const KEY = 'game-wager:';
const FULFILS = ' выполняет желание';

/** The text of the wish as it is stored in the game: trimmed and not too long. Nothing if it is empty. */
export function agreedWager(text: unknown): string | undefined {
  return (typeof text === 'string' && cutText(text.trim(), WAGER_LIMIT)) || undefined;
}

/** Who has won the game. Null: it ended in a draw. Undefined: it isn't decided yet. */
export function tableGameWinner({
  alias,
  tic,
  wish,
  status,
}: Pick<TableGame, 'alias' | 'tic' | 'wish' | 'status'>): Person | null | undefined {
  if (alias?.phase === 'complete') return alias.winner;
  if (tic?.result) return tic.result === 'draw' ? null : tic.result === 'X' ? 'me' : 'partner';
  if (wish && status === 'closed') {
    const { me, partner } = wish.points;
    if (me === partner) return null;
    return me > partner ? 'me' : 'partner';
  }
  return undefined;
}

/**
 * For whom the loser has to fulfil the wager; null and undefined mean the same as in `tableGameWinner`. A game with wish
 * cards may have a winner and leave no debt: it counts only once a task was done.
 */
export function wagerWinner(game: TableGame): Person | null | undefined {
  const winner = tableGameWinner(game);
  return winner && game.wish && !game.wish.completed ? undefined : winner;
}

/** Writes into the dialogue which wish the loser has to fulfil. For each key it does so only once. */
export function publishGameWager(
  state: PairState,
  key: string,
  wager: string | undefined,
  loser: Person | null | undefined,
  now: number,
): PairState {
  if (!loser || typeof wager !== 'string' || !wager.trim()) return state;
  const eventKey = KEY + key;
  if (placeOfEvent(state, eventKey) >= 0) return state;
  // Only the other person is notified: the active one has made the last move, and seen how the game ended.
  const reader = otherPerson(state.activePerson);
  return upsertDialogueEvent(
    state,
    { key: eventKey, kind: 'result', status: 'completed' },
    {
      text: `${memberName(state, loser)}${FULFILS}\n${wager}`,
      notificationText: reader === loser ? `Ты выполняешь желание\n${wager}` : undefined,
      actor: loser,
      notificationFor: reader,
    },
    now,
  );
}

export type GameWagerCard = { title: string; subtitle: string; chevron: boolean; icon: 'sparkles' };

/** The card that the dialogue draws for a wager. It shows the present name of the person who has lost. */
export function gameWagerCardContent(
  state: Pick<PairState, 'activePerson' | 'selfName' | 'partnerName'>,
  { from, systemEvent, actor, text }: ChatMessage,
): GameWagerCard | null {
  const lineBreak = text.indexOf('\n');
  if (from !== 'system' || !systemEvent?.key.startsWith(KEY) || !actor || lineBreak < 0) return null;
  return {
    title: memberName(state, actor) + FULFILS,
    subtitle: text.slice(lineBreak + 1),
    chevron: false,
    icon: 'sparkles',
  };
}
