import { agreedWager } from '@/store/games/gameWagers';

/**
 * The text of an invitation, followed by the wager.
 *
 * @param own the wager of the reader's own invitation, if both partners have invited each other at the same time
 */
export function withWagerTerms(invitation: string, wager: string | undefined, own = ''): string {
  const terms = wager ? `${invitation} На желание: ${wager}` : invitation;
  const given = agreedWager(own);
  if (!given || given === wager) return terms;
  return `${terms}\n\nТвоё желание «${given}» не в игре: это приглашение было раньше.`;
}
