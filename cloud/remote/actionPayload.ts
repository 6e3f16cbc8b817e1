import type { ChatReplyQuote } from '@/domain/records/dialogue';
import type { StoreAction } from '@/store/actions';
import { messagePreview } from '@/store/dialogue/messageTexts';

/** An action as it is sent to the server: without what the server fills in itself, or makes from the rest. */
export function actionPayload(action: StoreAction): StoreAction {
  switch (action.type) {
    case 'MESSAGE':
    case 'VOICE_SEND': {
      const { replyTo, sharedNote, sharedWish } = action.message;
      if (!replyTo && !sharedNote && !sharedWish) return action;
      const message = {
        ...action.message,
        ...(replyTo && { replyTo: withoutFiles(replyTo) }),
        ...(sharedNote && { sharedNote: idsOf(sharedNote) }),
        ...(sharedWish && { sharedWish: idsOf(sharedWish) }),
      };
      return { ...action, message };
    }
    case 'NOTE_SAVE': {
      if (!Array.isArray(action.note.document)) return action;
      const { blocks: _blocks, checks: _checks, kind: _kind, ...note } = action.note;
      return { ...action, note: { ...note, text: '' } as typeof action.note };
    }
    default:
      return action;
  }
}

/**
 * The server makes the quote anew from the quoted message. Where it lacks that message, since it has refused its file, it
 * would refuse the quote with the same file as well. Then the quote says in words what it was.
 */
function withoutFiles(quote: ChatReplyQuote): ChatReplyQuote {
  const { imageUri, file, authored: _authored, ...rest } = quote;
  return imageUri || file ? { ...rest, text: messagePreview(quote) } : quote;
}

function idsOf({ sourceId, sourceMessageId }: { sourceId: string; sourceMessageId?: string }) {
  return sourceMessageId ? { sourceId, sourceMessageId } : { sourceId };
}
