import { hasContent } from '@/domain/dialogue/messageContent';
import type { ChatMessage, ChatReplyQuote, MessageContent } from '@/domain/records/dialogue';
import { useActivitySubmission } from '@/features/activities/answers/useActivitySubmission';
import { haptic } from '@/platform/input/haptic';
import { useLatest } from '@/platform/running/useLatest';
import { timeNow, uid } from '@/store/newIds';
import { useApp } from '@/store/storeContext';
import { questionReply } from './cards/questionReply';

/** What a message has besides the typed text, such as a photo. A `text` here is sent instead of the typed one. */
export type MessageExtras = MessageContent & { text?: string };

type Options = {
  active: boolean;
  text: string;
  quote?: ChatReplyQuote;
  /** @param typed whether the text of the field was sent, and not a photo, a recording or the like */
  onSent(typed: boolean): void;
};

const ACCEPTED = 'Ответ принят';

/** Returns `send`, always the same function. A reply to a question that waits for this person is sent as the answer. */
export function useSending({ active, text, quote, onSent }: Options): (extras?: MessageExtras) => void {
  const { state, dispatch, toast } = useApp();
  const answer = useActivitySubmission({
    active,
    acceptedMessage: ACCEPTED,
    savedMessage: ACCEPTED,
    // Does nothing, but has to be set: only then does `useActivitySubmission` follow the answer also after the person
    // has left the dialogue, and tell them if it couldn't be sent.
    onAccepted: () => {},
    onSaved: ({ sessionId, cardId, person }) =>
      dispatch({ type: 'QUESTION_DRAFT', key: `session:${sessionId}:${cardId}`, person, text: '' }),
  });

  return useLatest((extras?: MessageExtras) => {
    const person = state.activePerson;
    const message: ChatMessage = {
      id: uid(),
      from: person,
      text: text.trim(),
      time: timeNow(),
      ...extras,
      ...(quote && { replyTo: quote }),
    };
    const attached = hasContent(message);
    if (!attached && !message.text) return;

    const verdict = attached ? undefined : questionReply(state, quote, message.text);
    if (verdict?.kind === 'blocked') return toast(verdict.reason);
    if (verdict?.kind === 'answer') {
      const { action } = verdict;
      if (!answer.begin({ sessionId: action.id, cardId: action.cardId, person, answer: action.answer }))
        return;
      dispatch(action);
    } else dispatch(message.voice ? { type: 'VOICE_SEND', person, message } : { type: 'MESSAGE', message });
    onSent(extras === undefined);
    haptic();
  });
}
