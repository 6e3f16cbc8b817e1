import type { TableGame } from '@/domain/records/games';
import { type Deed, fateOf, refusalOf } from '@/ui/sync/fate';
import { refusalReason } from '@/ui/sync/refusal';
import { sentOnceConnected, useSync } from '@/ui/sync/syncContext';

type Unsent = { title: string; description: string; retry?: () => void };

/** What there is to say of an invitation before the partner can have it. Nothing once the server has. */
export function useUnsentInvitation({ id }: TableGame): Unsent | undefined {
  const sync = useSync();
  const invitation: Deed = {
    isIn: (action) => action.type === 'TABLE_GAME_START' && action.id === id,
    isConfirmed: ({ tableGames }) => tableGames.some((game) => game.id === id),
  };
  switch (fateOf(invitation, sync)) {
    case 'saved':
      return undefined;
    case 'waiting':
      return { title: 'Приглашение готово', description: `${sentOnceConnected}.` };
    case 'refused':
      return {
        title: 'Приглашение не отправлено',
        description: `${refusalReason(refusalOf(invitation, sync.items))}.`,
        retry: () => void sync.retry().catch(() => {}),
      };
    default:
      return {
        title: 'Отправляем приглашение…',
        description: 'Приглашение сохраняется. Можешь свернуть экран – отправка продолжится в фоне.',
      };
  }
}
