import { activityCatalog } from '@/domain/activities/builtInGames';
import { dates } from '@/domain/activities/texts/builtInDates';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import { voice } from '@/domain/dialogue/dialogueTexts';
import { memberName } from '@/domain/pair/persons';
import type { ChatInvitation } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import type { SummaryContent } from './DialogueSummaryCard';

/** @param text of the message. Invitations from older versions of the application have their title only in this text */
export function invitationContent(
  state: PairState,
  invitation: ChatInvitation,
  text: string,
): SummaryContent {
  const { dateId, gameId } = invitation;
  const title =
    invitation.title ||
    dates.find(({ id }) => id === dateId)?.title ||
    state.customGames.find(({ id }) => id === gameId)?.title ||
    activityCatalog.find(({ id }) => id === gameId)?.title ||
    /^[^«]*«([^»]+)»/.exec(text)?.[1] ||
    'Приглашение';
  return { title, subtitle: standing(state, invitation), chevron: true };
}

function standing(state: PairState, { dateId, gameId, status, by }: ChatInvitation): string {
  const isDate = dateId || (gameId && catalogueMaterial(gameId)?.date);
  if (status === 'completed') return isDate ? 'Свидание завершено' : 'Завершено';
  if (status === 'accepted') return 'Приглашение принято';
  return isDate ? 'Приглашаю на свидание' : `${voice.invitationLead(memberName(state, by))}открыть игру`;
}
