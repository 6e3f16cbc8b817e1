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

/** What the application tells. The first card that fits stands for the message. */
export function SystemCard({ message, tail, routes }: Props) {
  const { targetId, moodPromptDay, moodProposalId, dailyTaskId, systemEvent } = message;
  const onMenu = () => routes.openMenu(message);
  const onOpen = () => routes.open(message);
  const onChoose = () => routes.chooseMood();
  const card = { message, onMenu };

  if (targetId?.startsWith('mood-request:')) return <MoodRequestCard {...card} onChoose={onChoose} />;
  if (message.scenarioSessionId) return <QuestionDialogueCard {...card} showTail={tail} onOpen={onOpen} />;
  if (moodPromptDay) return <DailyMoodCard day={moodPromptDay} onChoose={onChoose} />;
  if (moodProposalId) {
    const { onOpenMaterial } = routes.moodRoutes;
    return <MoodProposalCard id={moodProposalId} onChoose={onChoose} onOpenMaterial={onOpenMaterial} />;
  }
  if (dailyTaskId && !systemEvent) {
    return <DailyTaskCard day={dailyTaskId} onOpen={routes.onTask} onLongPress={onMenu} />;
  }
  if (message.scheduledEventId) return <ScheduledCard {...card} onOpen={routes.onOpenEvent} />;
  if (message.invitation) return <InvitationCard {...card} onGame={routes.onGame} onDate={routes.onDate} />;
  if (systemEvent || message.checkinSessionId) return <DialogueEventCard {...card} onOpen={onOpen} />;

  const leadsOn = message.eventKind || message.gameId || message.text.toLowerCase().includes('чекап');
  const onPress = isAboutMood(message) ? onChoose : leadsOn ? () => routes.onOpenEvent(message) : onMenu;
  return <SystemNotice {...card} onPress={onPress} />;
}
