import { isRecord } from '@/domain/base/shapes';
import type {
  ChatMessage,
  ReadMarks,
  SharedNoteSnapshot,
  SharedWishSnapshot,
} from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { wishDescription } from '@/domain/space/wishes';
import { addressIn, uploadedPath } from '@/server/functions/mediaReferences';
import { Refusal } from '@/server/functions/refusal';
import type { ActionOf, StoreAction } from '@/store/actions';
import { chatReadVersions } from '@/store/dialogue/readMarks';
import { sharedNoteView } from '@/store/notes/sharedNotes';
import { isSentType } from './actionTypes';
import type { Dialogue } from './dialogue';

/** An action as a phone has sent it, with what it refers to. */
export type IncomingAction = {
  action: StoreAction;
  /** References to the uploaded files that it shows. */
  media: string[];
};

/** Clocks of phones are a little wrong. What lies further ahead than this would stay on top for good. */
const AHEAD = 60_000;
/** No action is nested half as deep. */
const DEEPEST = 50;

const onThePhoneOnly = /^(?:file|content|blob|data|brenta-file):/i;

/**
 * Checks what a phone sends before a reducer sees it. The reducers check the content of records themselves;
 * here it is about what they take for granted: who sends, when, and that files have been uploaded.
 */
export function readAction(value: unknown, sender: Person, now: number): IncomingAction {
  if (!isRecord(value)) throw new Refusal('INVALID_REQUEST');
  if (!isSentType(value.type)) throw new Refusal('INVALID_OPERATION');
  const media = new Set<string>();

  const read = (part: unknown, field: string, depth: number): unknown => {
    if (depth > DEEPEST) throw new Refusal('INVALID_REQUEST');
    if (Array.isArray(part)) return part.map((each) => read(each, field, depth + 1));
    if (isRecord(part)) {
      return Object.fromEntries(
        Object.entries(part).map(([name, each]) => [name, read(each, name, depth + 1)]),
      );
    }
    if (typeof part === 'number' && (field === 'now' || field === 'createdAt')) {
      return part > now + AHEAD ? now : part;
    }
    if (typeof part !== 'string') return part;
    const address = addressIn(part, field) ?? '';
    if (uploadedPath(address) !== undefined) media.add(address);
    else if (onThePhoneOnly.test(address)) throw new Refusal('INVALID_MEDIA');
    return part;
  };
  const action = read(withoutCopies(value), '', 0) as StoreAction;
  if (action.type === 'MESSAGE' || action.type === 'VOICE_SEND') checkMessage(action.message, sender);
  return { action, media: [...media] };
}

// --- Messages

const ofTheApplication = [
  'systemEvent',
  'notificationFor',
  'tableInvitation',
  'invitation',
  'moodMessage',
  'pinnedAt',
  'reactions',
] as const satisfies (keyof ChatMessage)[];

/** What only the application writes could speak for the partner, or pay for what never happened. */
function checkMessage(message: unknown, sender: Person) {
  const forged = !isRecord(message) || ofTheApplication.some((field) => message[field] !== undefined);
  if (forged || message.from !== sender) throw new Refusal('INVALID_REQUEST');
}

/** Of a note or wish in a message only its ids count: the copy is made here, from what the sender may read. */
function withoutCopies(action: Record<string, unknown>): Record<string, unknown> {
  const { message } = action;
  if (!isRecord(message) || !(message.sharedNote || message.sharedWish)) return action;
  const idsOf = (copy: unknown) => {
    if (!isRecord(copy)) return undefined;
    const { sourceId, sourceMessageId } = copy;
    return { sourceId, ...(sourceMessageId !== undefined && { sourceMessageId }) };
  };
  const { sharedNote, sharedWish, ...rest } = message;
  return {
    ...action,
    message: {
      ...rest,
      ...(sharedNote !== undefined && { sharedNote: idsOf(sharedNote) }),
      ...(sharedWish !== undefined && { sharedWish: idsOf(sharedWish) }),
    },
  };
}

// --- What the phone leaves to the server

/** Adds what only the server knows: the content of what is passed on, and messages that no phone has loaded. */
export function completeAction(state: PairState, dialogue: Dialogue, action: StoreAction): StoreAction {
  switch (action.type) {
    case 'MESSAGE':
    case 'VOICE_SEND': {
      const { sharedNote, sharedWish } = action.message;
      if (!sharedNote && !sharedWish) return action;
      const message = {
        ...action.message,
        ...(sharedNote && { sharedNote: copyNote(state, sharedNote) }),
        ...(sharedWish && { sharedWish: copyWish(state, sharedWish) }),
      };
      return { ...action, message };
    }
    case 'CHAT_READ':
      // Without versions everything is meant anyway.
      if (!action.versions) return action;
      return { ...action, versions: { ...unreadUpTo(state, dialogue, action), ...action.versions } };
    default:
      return action;
  }
}

const copyNote = (state: PairState, reference: SharedNoteSnapshot): SharedNoteSnapshot => ({
  ...sharedNoteView(state, reference),
  ...reference,
});

function copyWish(state: PairState, reference: SharedWishSnapshot): SharedWishSnapshot {
  const { sourceId, sourceMessageId } = reference;
  if (sourceMessageId) {
    const source = state.messages.find(({ id }) => id === sourceMessageId)?.sharedWish;
    return source?.sourceId === sourceId ? { ...source, ...reference } : reference;
  }
  const wish = state.wishes.find(({ id }) => id === sourceId);
  return wish ? { ...reference, title: wish.title, description: wishDescription(wish) } : reference;
}

/** Who has read the dialogue has read what lies outside the window, too. */
function unreadUpTo(state: PairState, dialogue: Dialogue, { through }: ActionOf<'CHAT_READ'>): ReadMarks {
  if (typeof through !== 'number') return {};
  const lines = dialogue.unread[state.activePerson].filter(({ written }) => written <= through);
  return chatReadVersions({ ...state, messages: lines.map(({ message }) => message) });
}
