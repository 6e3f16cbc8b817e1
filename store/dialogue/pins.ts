import { cutText } from '@/domain/language/cutText';
import type { ChatMessage, ChatPin } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { authoredPart, messagePreview, projectMessage } from './messageTexts';

const PREVIEW_LENGTH = 200;

const newestFirst = (pins: ChatPin[]) => pins.sort((a, b) => (b.pinnedAt || 0) - (a.pinnedAt || 0));

function pinOf(state: PairState, message: ChatMessage, pinnedAt: number): ChatPin {
  const shown = projectMessage(state, message);
  const text = cutText(shown.authored || messagePreview(shown), PREVIEW_LENGTH);
  return { id: message.id, text, authored: authoredPart(shown, text), pinnedAt };
}

/** All pinned messages. For one in `messages`, its own `pinnedAt` counts. The others are taken from `chatPage`. */
export function chatPins(state: PairState): ChatPin[] {
  const { pins, pin } = state.chatPage ?? {};
  const byId = new Map((pins ?? (pin ? [pin] : [])).map((each) => [each.id, each]));
  for (const message of state.messages) {
    if (message.pinnedAt) byId.set(message.id, pinOf(state, message, message.pinnedAt));
    else byId.delete(message.id);
  }
  return newestFirst([...byId.values()]);
}

/** Brings the pins of the page up to date after a message was pinned, unpinned or deleted. */
export function updateChatPin(state: PairState, message: ChatMessage, unpin = false): PairState {
  const { chatPage } = state;
  if (!chatPage) return state;
  const others = chatPins(state).filter(({ id }) => id !== message.id);
  const pins =
    message.pinnedAt && !unpin ? newestFirst([pinOf(state, message, message.pinnedAt), ...others]) : others;
  return { ...state, chatPage: { ...chatPage, pins, pin: pins[0], pinCount: pins.length } };
}
