/*
 * Chooses the card for an event by the kind of its message. Some kinds have components of their
 * own, and the others go through `summary`, which draws a common card from a title, a subtitle and
 * a chevron. The short notice is worked out for each message beforehand, because it fills in
 * wherever a kind has no content to give. The chevron also rules the press: a summary without one
 * can't be opened, unless its kind asks for that.
 */
import { useContext } from 'react';
import { TextGenderContext, useGenderText } from '@/cloud/account/useGenderText';
import { type CardKind, cardKind } from '@/domain/dialogue/cardKind';
import { authorName } from '@/domain/pair/persons';
import { useCatalogue } from '@/host/state/useCatalogue';
import { dateDialogueContent } from '@/store/dates/dateSessions';
import { shortNotice } from '@/store/dialogue/shortNotices';
import { guessGameOf } from '@/store/games/gameInvitations';
import { gameWagerCardContent } from '@/store/games/gameWagers';
import { useApp } from '@/store/storeContext';
import { DateSurpriseCard } from './DateSurpriseCard';
import { DialogueSummaryCard, type EventCardProps, type SummaryContent } from './DialogueSummaryCard';
import { checkinCardContent, dailyAnswerCardContent, planCardContent } from './eventContents';
import { GuessGameCard } from './GuessGameCard';
import { SharedGameInvitationCard } from './SharedGameInvitationCard';
import { NoticeLine } from './SystemNotice';
import { WishNotice } from './WishNotice';

/** Messages of these kinds don't come here: `SystemCard` draws them by other components. */
type KindsOfSystemCard = Extract<
  CardKind,
  | 'mood-request'
  | 'mood-prompt'
  | 'mood-proposal'
  | 'step'
  | 'daily-task'
  | 'reminder'
  | 'invitation'
  | 'words'
>;

/** The card for something that has happened, such as a new wish, a plan that was moved, or a game that has ended. */
export function DialogueEventCard(props: EventCardProps) {
  const { message, onOpen, onMenu } = props;
  const { targetId, actor } = message;
  const { state } = useApp();
  const catalogue = useCatalogue();
  const forReader = useGenderText();
  const { partnerGender } = useContext(TextGenderContext);
  const notice = catalogue.read(() => shortNotice(state, message));
  // Null or undefined content falls back to the notice. If that has an action, the action becomes
  // the subtitle and the card opens; without one the card is plain text with a menu.
  const summary = (content: SummaryContent | null | undefined, alwaysOpens = false) => {
    const shown = content ?? {
      title: notice.text,
      subtitle: notice.action ?? '',
      chevron: Boolean(notice.action),
    };
    return (
      <DialogueSummaryCard
        {...shown}
        message={message}
        onOpen={alwaysOpens || shown.chevron ? onOpen : undefined}
        onMenu={onMenu}
      />
    );
  };

  const kind = cardKind(message);
  switch (kind) {
    case 'wager':
      return summary(gameWagerCardContent(state, message));
    case 'date-surprise':
      return <DateSurpriseCard {...props} />;
    case 'date-session':
      return summary(dateDialogueContent(state, message));
    case 'mood':
      return <NoticeLine text={notice.text} onMenu={onMenu} />;
    case 'wishes':
      return <WishNotice {...props} />;
    case 'note': {
      // The note may have been deleted since. The card then keeps a general title, and loses its
      // chevron and with it the press.
      const note = state.notes.find(({ id }) => id === targetId);
      return summary({
        title: note?.title || 'Общая заметка',
        subtitle: `${authorName(state, actor ?? 'me')}: новая общая заметка`,
        chevron: note !== undefined,
      });
    }
    case 'checkin':
      // Opens even when the content has no chevron, as does the daily answer below.
      return summary(checkinCardContent(state, message), true);
    case 'daily-answer': {
      // The content is built with the partner's gender, but its title is then put into the form
      // for the reader.
      const content = catalogue.read(() => dailyAnswerCardContent(state, message, partnerGender));
      return summary({ ...content, title: forReader(content.title) }, true);
    }
    case 'plan':
      return summary(planCardContent(state, message));
    case 'table-game':
      return <SharedGameInvitationCard {...props} />;
    case 'guess-game':
      return <GuessGameCard {...props} notice={notice} game={guessGameOf(state, message)} />;
    default:
      // Checked by the compiler only. A new kind that has neither a case here nor a place in
      // `KindsOfSystemCard` stops the build. At run time whatever arrives here is shown as its
      // notice.
      kind satisfies KindsOfSystemCard | 'unknown';
      return summary(undefined);
  }
}
