import type { StoreAction } from '@/store/actions';

/** An action as it is sent to the server: without what the server fills in itself, or makes from the rest. */
export function actionPayload(action: StoreAction): StoreAction {
  switch (action.type) {
    case 'MESSAGE':
    case 'VOICE_SEND': {
      const { message } = action;
      if (message.sharedNote) {
        return { ...action, message: { ...message, sharedNote: idsOf(message.sharedNote) } };
      }
      if (message.sharedWish) {
        return { ...action, message: { ...message, sharedWish: idsOf(message.sharedWish) } };
      }
      return action;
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

function idsOf({ sourceId, sourceMessageId }: { sourceId: string; sourceMessageId?: string }) {
  return sourceMessageId ? { sourceId, sourceMessageId } : { sourceId };
}
