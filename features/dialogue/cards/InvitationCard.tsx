/*
 * Turns a message with an invitation into a DialogueSummaryCard, and sends a press on to the date
 * or the game. The texts come from invitationContent, read through the catalogue, and the title is
 * then worded for gender. A message without an invitation renders nothing.
 */
import { useGenderText } from '@/cloud/account/useGenderText';
import type { ChatMessage } from '@/domain/records/dialogue';
import { useCatalogue } from '@/host/state/useCatalogue';
import { useApp } from '@/store/storeContext';
import { DialogueSummaryCard } from './DialogueSummaryCard';
import { invitationContent } from './invitationContent';

type Props = {
  message: ChatMessage;
  onGame: (gameId: string) => void;
  onDate: (dateId: string) => void;
  onMenu: () => void;
};

/** The card with which one partner invites the other to a date or to a game. */
export function InvitationCard({ message, onGame, onDate, onMenu }: Props) {
  const { state } = useApp();
  const catalogue = useCatalogue();
  const worded = useGenderText();
  const { invitation, text } = message;
  if (!invitation) return null;

  // The date goes first: an invitation with both ids opens the date. With neither, the press does
  // nothing.
  const open = () => {
    if (invitation.dateId) onDate(invitation.dateId);
    else if (invitation.gameId) onGame(invitation.gameId);
  };
  const content = catalogue.read(() => invitationContent(state, invitation, text));
  return (
    <DialogueSummaryCard
      {...content}
      title={worded(content.title)}
      message={message}
      onOpen={open}
      onMenu={onMenu}
    />
  );
}
