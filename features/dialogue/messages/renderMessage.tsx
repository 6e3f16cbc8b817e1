import type { SharedValue } from 'react-native-reanimated';
import { authorName } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { startsMessageDay } from '@/features/dialogue/bubbles/messageDays';
import { questionAnswerContent } from '@/store/dialogue/messageTexts';
import { MessageRow } from './MessageRow';
import type { MessageRoutes } from './messageRoutes';
import { continuesRun, isSystemCard } from './messageSides';

export type MessageSurroundings = {
  state: PairState;
  timeZone: string;
  shownMessages: readonly ChatMessage[];
  arrivedIds: ReadonlySet<string>;
  highlightId?: string;
  highlightLevel: SharedValue<number>;
  active: boolean;
  messageRoutes: MessageRoutes;
};

/** One row of the history. It is given only what concerns it, and so is drawn again only when that changes. */
export function renderMessage(message: ChatMessage, index: number, around: MessageSurroundings) {
  const { state, shownMessages } = around;
  const { id, from, forwardedFrom } = message;
  const answered = !isSystemCard(message) && questionAnswerContent(state, message) !== null;
  const nameOf = (sender: typeof from) => (sender === 'system' ? 'Событие' : authorName(state, sender));
  return (
    <MessageRow
      // The times in a row depend on the zone, of which React doesn't know. With another key, the whole row is drawn anew.
      key={around.timeZone}
      message={message}
      reader={state.activePerson}
      author={nameOf(from)}
      origin={forwardedFrom && nameOf(forwardedFrom.from)}
      startsDay={startsMessageDay(shownMessages, index)}
      tail={!continuesRun(shownMessages, index, state.activePerson)}
      answered={answered}
      audible={answered && around.active}
      arrived={around.arrivedIds.has(id)}
      highlight={id === around.highlightId ? around.highlightLevel : undefined}
      routes={around.messageRoutes}
    />
  );
}
