import { useContext } from 'react';
import { TextGenderContext, useGenderText } from '@/cloud/account/useGenderText';
import { memberName } from '@/domain/pair/persons';
import { useCatalogue } from '@/host/state/useCatalogue';
import { dateDialogueContent } from '@/store/dates/dateSessions';
import { GUESS_SESSION, shortNotice } from '@/store/dialogue/shortNotices';
import { gameWagerCardContent } from '@/store/games/gameWagers';
import { useApp } from '@/store/storeContext';
import { DateSurpriseCard } from './DateSurpriseCard';
import { DialogueSummaryCard, type EventCardProps, type SummaryContent } from './DialogueSummaryCard';
import { checkinCardContent, dailyAnswerCardContent, planCardContent } from './eventContents';
import { GuessGameCard } from './GuessGameCard';
import { SharedGameInvitationCard } from './SharedGameInvitationCard';
import { NoticeLine } from './SystemNotice';
import { WishNotice } from './WishNotice';

/** The card for an event of the pair. The first kind that fits decides. */
export function DialogueEventCard(props: EventCardProps) {
  const { message, onOpen, onMenu } = props;
  const { systemEvent: event, targetId, gameId, actor } = message;
  const { state } = useApp();
  const catalogue = useCatalogue();
  const forActor = useGenderText(actor, 'answer');
  const forReader = useGenderText();
  const { partnerGender } = useContext(TextGenderContext);
  const summary = (content: SummaryContent, alwaysOpens = false) => (
    <DialogueSummaryCard
      {...content}
      message={message}
      onOpen={alwaysOpens || content.chevron ? onOpen : undefined}
      onMenu={onMenu}
    />
  );

  const wager = gameWagerCardContent(state, message);
  if (wager) return summary({ ...wager, subtitle: forActor(wager.subtitle) });
  if (targetId?.startsWith('date-surprise:')) return <DateSurpriseCard {...props} />;
  const date = dateDialogueContent(state, message);
  if (date) return summary(date);

  const notice = catalogue.read(() => shortNotice(state, message));
  if (event?.kind === 'mood') return <NoticeLine text={notice.text} onMenu={onMenu} />;
  if (message.wishDigest) return <WishNotice {...props} />;
  if (message.eventKind === 'note') {
    const note = state.notes.find(({ id }) => id === targetId);
    return summary({
      title: note?.title || 'Общая заметка',
      subtitle: `${memberName(state, actor ?? 'me')}: новая общая заметка`,
      chevron: note !== undefined,
    });
  }
  if (message.checkinSessionId) return summary(checkinCardContent(state, message), true);
  if (event?.key.startsWith('daily-answer:')) {
    const content = catalogue.read(() => dailyAnswerCardContent(state, message, partnerGender));
    return summary({ ...content, title: forReader(content.title) }, true);
  }
  if (event?.kind === 'plan') return summary(planCardContent(state, message));
  if (targetId?.startsWith('table-game:') || event?.key.startsWith('table-game:')) {
    return <SharedGameInvitationCard {...props} />;
  }
  if (gameId?.startsWith(GUESS_SESSION)) {
    const game = state.guessGames.find(({ id }) => GUESS_SESSION + id === gameId);
    return <GuessGameCard {...props} notice={notice} game={game} />;
  }
  return summary({ title: notice.text, subtitle: notice.action ?? '', chevron: Boolean(notice.action) });
}
