import { localClock } from '@/domain/base/localTime';
import { type Deed, fateOf, refusalOf } from '@/ui/sync/fate';
import { refusalReason } from '@/ui/sync/refusal';
import { sentOnceConnected, useSync } from '@/ui/sync/syncContext';

type Unsent = { title: string; description: string; retry?: () => void };

/**
 * What to tell the sender of an invitation while it is still on its way to the server. Undefined once it has arrived.
 *
 * @param expiresAt the time until which the invitation has to be sent. Missing if it doesn't run out
 */
export function useUnsentInvitation(gameId: string, expiresAt?: number): Unsent | undefined {
  const sync = useSync();
  const invitation: Deed = {
    isIn: (action) => action.type === 'TABLE_GAME_START' && action.id === gameId,
    isConfirmed: ({ tableGames }) => tableGames.some(({ id }) => id === gameId),
  };
  switch (fateOf(invitation, sync)) {
    case 'saved':
      return undefined;
    case 'waiting':
      return {
        title: 'Приглашение готово',
        description: expiresAt
          ? `Отправится, если связь появится до ${localClock(expiresAt)}.`
          : `${sentOnceConnected}.`,
      };
    case 'refused':
      return {
        title: 'Приглашение не отправлено',
        description: `${refusalReason(refusalOf(invitation, sync.items))}.`,
        retry: () => void sync.retry(invitation.isIn).catch(() => {}),
      };
    default:
      return {
        title: 'Отправляем приглашение…',
        description: 'Приглашение сохраняется. Можешь свернуть экран – отправка продолжится в фоне.',
      };
  }
}
