import { agreedWager } from '@/store/games/gameWagers';

/**
 * An invitation with what it is played for.
 *
 * @param own what the reader wanted to play for, if they have invited at the same moment
 */
export function withWagerTerms(invitation: string, wager: string | undefined, own = ''): string {
  const terms = wager ? `${invitation} На желание: ${wager}` : invitation;
  const given = agreedWager(own);
  if (!given || given === wager) return terms;
  return `${terms}\n\nТвоё желание «${given}» не в игре: это приглашение было раньше.`;
}
