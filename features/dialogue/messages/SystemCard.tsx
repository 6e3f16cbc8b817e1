/*
 * Picks the card for a message of the application by its kind and connects the card's presses to
 * the routes. A kind without a card of its own gets the general event card if the message carries
 * an event or a check-in session. What remains leaves the switch and becomes a short notice, whose
 * press depends on what the message is about.
 */
import { cardKind } from '@/domain/dialogue/cardKind';
import type { ChatMessage } from '@/domain/records/dialogue';
import { DailyMoodCard } from '@/features/dialogue/cards/DailyMoodCard';
import { DailyTaskCard } from '@/features/dialogue/cards/DailyTaskCard';
import { DialogueEventCard } from '@/features/dialogue/cards/DialogueEventCard';
import { InvitationCard } from '@/features/dialogue/cards/InvitationCard';
import { MoodProposalCard } from '@/features/dialogue/cards/MoodProposalCard';
import { MoodRequestCard } from '@/features/dialogue/cards/MoodRequestCard';
import { QuestionDialogueCard } from '@/features/dialogue/cards/QuestionDialogueCard';
import { ScheduledCard } from '@/features/dialogue/cards/ScheduledCard';
import { SystemNotice } from '@/features/dialogue/cards/SystemNotice';
import type { MessageRoutes } from './messageRoutes';
import { isAboutMood } from './messageSides';

type Props = { message: ChatMessage; tail: boolean; routes: MessageRoutes };

/** A message from the application itself, as the card for its kind or as a short line. */
export function SystemCard({ message, tail, routes }: Props) {
  const onMenu = () => routes.openMenu(message);
  const onOpen = () => routes.open(message);
  // `chooseMood` takes an optional mood as its seed. The wrapper keeps out whatever a card passes
  // to its handler, such as a press event.
  const onChoose = () => routes.chooseMood();
  const card = { message, onMenu };

  switch (cardKind(message)) {
    case 'mood-request':
      return <MoodRequestCard {...card} onChoose={onChoose} />;
    case 'step':
      return <QuestionDialogueCard {...card} showTail={tail} onOpen={onOpen} />;
    case 'mood-prompt':
      return <DailyMoodCard day={message.moodPromptDay ?? ''} onChoose={onChoose} />;
    case 'mood-proposal': {
      // The message routes leave out `onOpenMaterial` at their top level, so it has to be taken
      // from `moodRoutes`.
      const { onOpenMaterial } = routes.moodRoutes;
      return (
        <MoodProposalCard
          id={message.moodProposalId ?? ''}
          onChoose={onChoose}
          onOpenMaterial={onOpenMaterial}
        />
      );
    }
    case 'daily-task':
      return <DailyTaskCard day={message.dailyTaskId ?? ''} onOpen={routes.onTask} onLongPress={onMenu} />;
    case 'reminder':
      return <ScheduledCard {...card} onOpen={routes.onOpenEvent} />;
    case 'invitation':
      return <InvitationCard {...card} onGame={routes.onGame} onDate={routes.onDate} />;
    default:
      // Messages of older versions have no event. They get no card, but the short line at the end of this function.
      if (message.systemEvent || message.checkinSessionId)
        return <DialogueEventCard {...card} onOpen={onOpen} />;
  }

  // Messages without an event field are recognized by their text. Lower case makes "Чекап" at the
  // start of a sentence match as well.
  const leadsOn = message.eventKind || message.gameId || message.text.toLowerCase().includes('чекап');
  // The order matters: a message about a mood opens the choice of a mood even if it also has an
  // `eventKind`. With nothing to open, a press shows the menu, so the notice still responds.
  const onPress = isAboutMood(message) ? onChoose : leadsOn ? () => routes.onOpenEvent(message) : onMenu;
  return <SystemNotice {...card} onPress={onPress} />;
}
