/*
 * Shows the question about the partner's mood as a DialogueSummaryCard, with a line below for
 * whose turn it is.
 */
import type { ChatMessage } from '@/domain/records/dialogue';
import { useApp } from '@/store/storeContext';
import { DialogueSummaryCard } from './DialogueSummaryCard';

type Props = { message: ChatMessage; onChoose: () => void; onMenu: () => void };

/** One partner asks how the other is. */
export function MoodRequestCard({ message, onChoose, onMenu }: Props) {
  const { state } = useApp();
  const done = message.systemEvent?.status === 'completed';
  // Only the person the message is meant for can open it, and only until it is completed.
  // Otherwise onOpen is undefined, which also takes the chevron away.
  const ownTurn = !done && message.notificationFor === state.activePerson;
  return (
    <DialogueSummaryCard
      message={message}
      title="Как ты сегодня?"
      subtitle={done ? 'Настроение выбрано' : ownTurn ? 'Выбери своё настроение' : 'Ждём ответ партнёра'}
      chevron
      onOpen={ownTurn ? onChoose : undefined}
      onMenu={onMenu}
    />
  );
}
