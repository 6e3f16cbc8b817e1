import { isRecord } from '@/domain/base/shapes';
import { messageOf } from '@/domain/dialogue/messages';
import { everyWording } from '@/domain/language/wording';
import { linkURL } from '@/domain/links/linkPreview';
import { moodDayStamp } from '@/domain/moods/moodRules';
import { adultContentAge } from '@/domain/pair/adultContent';
import { otherPerson } from '@/domain/pair/persons';
import type {
  ChatMessage,
  ChatReplyQuote,
  ReadMarks,
  SharedNoteSnapshot,
  SharedWishSnapshot,
} from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { mayHideEntry } from '@/domain/space/sharedRecords';
import { wishDescription } from '@/domain/space/wishes';
import { storeAction } from '@/server/functions/incoming/actionShapes';
import { addressesIn, uploadedPath } from '@/server/functions/mediaReferences';
import { Refusal } from '@/server/functions/refusal';
import type { ActionOf, StoreAction } from '@/store/actions';
import { hidesPairDate } from '@/store/calendar/calendarRecords';
import { forwardMessage, quoteMessage } from '@/store/dialogue/messageQuotes';
import { chatReadVersions } from '@/store/dialogue/readMarks';
import { canReadMessage } from '@/store/dialogue/visibleMessages';
import { sharedNoteView } from '@/store/notes/sharedNotes';
import { isPrivate, privateLists } from '@/store/privateEntries';
import type { Dialogue } from './state/dialogue';

export type IncomingAction = {
  action: StoreAction;
  /** References to the uploaded files that it shows. */
  media: string[];
};

/**
 * In milliseconds. Clocks of phones are a little wrong. But a record dated further ahead than this would stay on top of
 * its list for good.
 */
const AHEAD = 60_000;

/**
 * Checks what a phone sends before a reducer sees it. The reducers check whether it makes sense; here it is
 * about what they take for granted: its shape, who sends, when, and that files have been uploaded.
 */
export function readAction(value: unknown, sender: Person, now: number): IncomingAction {
  // An action without a time gets the present one as its `now`. The reducer makes ids from it, and if it runs again for
  // the same action, it has to make the same ids.
  const action = notAhead({ now, ...storeAction(value) }, now) as StoreAction;
  if (isForged(action, sender)) throw new Refusal('INVALID_REQUEST');
  const media = new Set<string>();
  for (const address of addressesIn(action)) {
    if (uploadedPath(address) !== undefined) media.add(address);
    else if (linkURL(address) === undefined) throw new Refusal('INVALID_MEDIA');
  }
  return { action, media: [...media] };
}

function notAhead(part: unknown, now: number, field = ''): unknown {
  if (Array.isArray(part)) return part.map((each) => notAhead(each, now));
  if (isRecord(part)) {
    return Object.fromEntries(Object.entries(part).map(([name, each]) => [name, notAhead(each, now, name)]));
  }
  if (typeof part !== 'number' || part <= now + AHEAD) return part;
  // `givenAt` names an earlier answer by its time. If that is ahead of the server's time, the answer was stored with
  // the server's time instead, and can't be found by `givenAt`.
  if (field === 'givenAt') return undefined;
  return field === 'now' || field === 'createdAt' ? now : part;
}

/** Whether the action speaks for the partner, or hides the anniversary or the partner's birthday from them. */
function isForged(action: StoreAction, sender: Person): boolean {
  if (action.type === 'EVENT_SAVE') return hidesPairDate(action.event, sender);
  if (action.type !== 'MESSAGE' && action.type !== 'VOICE_SEND') return false;
  const { from, questionAnswer, forwardedFrom } = action.message;
  return from !== sender || Boolean(questionAnswer && !forwardedFrom);
}

// --- What the server adds to an action, and what it refuses

/** Fills in what isn't taken from the phone, such as the content of what is shared or forwarded. */
export function completeAction(state: PairState, dialogue: Dialogue, action: StoreAction): StoreAction {
  switch (action.type) {
    case 'MESSAGE':
    case 'VOICE_SEND': {
      const sent = trueCopy(state, inOneSense(state, action.message));
      const { sharedNote, sharedWish, replyTo } = sent;
      const message = {
        ...sent,
        ...(replyTo && { replyTo: trueQuote(state, replyTo) }),
        ...(sharedNote && { sharedNote: copyNote(state, sharedNote) }),
        ...(sharedWish && { sharedWish: copyWish(state, sharedWish) }),
      };
      return { ...action, message };
    }
    case 'MOOD_SAVE':
      // The phone's day comes from its own clock and time zone. Here the time of the action and the zone of the profile
      // count.
      return { ...action, day: moodDayStamp(action.now) };
    case 'CHAT_READ':
      // Without `versions`, the whole dialogue counts as read anyway.
      if (!action.versions) return action;
      return { ...action, versions: { ...unreadUpTo(state, dialogue, action), ...action.versions } };
    default:
      return action;
  }
}

/**
 * Whether a person may see content for adults depends on their birthday in the calendar, which both partners may
 * correct. But nobody makes an adult of a partner who is a minor that way.
 */
export function refuseAgeing(before: PairState, after: PairState): void {
  if (makesAdult(before, after)) throw new Refusal('INVALID_REQUEST');
}

export function makesAdult(before: PairState, after: PairState): boolean {
  if (before.sharedEvents === after.sharedEvents) return false;
  const other = otherPerson(before.activePerson);
  const isMinor = (state: PairState) => adultContentAge(state, other) === 'minor';
  // If the partner is an adult by their own profile, the calendar was wrong, and may be corrected.
  if (before.profileAges?.[other] === 'adult') return false;
  return isMinor(before) && !isMinor(after);
}

/**
 * Refuses to make an entry private that the partner has written: nobody may take it away from them. A save may go into
 * another entry than the one that it names (see `saveNote`), so all are compared.
 */
export function refuseHiding(before: PairState, after: PairState): void {
  for (const list of privateLists) {
    if (before[list] === after[list]) continue;
    const known = new Map(before[list].map((entry) => [entry.id, entry]));
    for (const entry of after[list]) {
      const stored = known.get(entry.id);
      if (!stored || isPrivate(stored) || !isPrivate(entry)) continue;
      if (!mayHideEntry(stored, before.activePerson)) throw new Refusal('INVALID_REQUEST');
    }
  }
}

/** Nobody passes on what they can't see, however well they guess its id. */
function readableMessage(state: PairState, id: string): ChatMessage | undefined {
  const message = messageOf(state, id);
  return message && canReadMessage(state, message) ? message : undefined;
}

/** Makes a quote anew from the quoted message: no phone can change it, and it has only what the partner may read. */
function trueQuote(state: PairState, quote: ChatReplyQuote): ChatReplyQuote {
  const quoted = readableMessage(state, quote.id);
  // The quoted message was deleted while the reply was on its way. Nobody can check any more whether the partner has
  // written these words, so a quote of the partner goes without them.
  if (!quoted) return quote.from === state.activePerson ? quote : withoutWords(quote);
  // What a quote of a question shows is worked out anew for each reader (`currentQuote`). `from` tells whose answer was
  // quoted.
  if (quoted.scenarioSessionId) return { ...quoteMessage(state, quoted), from: quote.from };
  return quoteMessage({ ...state, activePerson: otherPerson(state.activePerson) }, quoted);
}

const withoutWords = ({ id, from }: ChatReplyQuote): ChatReplyQuote => ({
  id,
  from,
  text: 'Сообщение удалено.',
  hasDrawing: false,
});

/**
 * `authored` is the text of the message with marks such as «готов(а)», from which each reader gets their own form.
 * Older phones show `text` instead. If the two say different things, `authored` is dropped, so that everybody reads the
 * same.
 */
function inOneSense(state: PairState, message: ChatMessage): ChatMessage {
  const { authored, ...plain } = message;
  if (authored === undefined) return message;
  const name = state.activePerson === 'me' ? state.selfName : state.partnerName;
  return everyWording(authored, name).includes(plain.text) ? message : plain;
}

/** Makes a forwarded message anew from the original, so that no phone can change what its author has sent. */
function trueCopy(state: PairState, message: ChatMessage): ChatMessage {
  const { activePerson: person } = state;
  const { id, time, createdAt, forwardedFrom, questionAnswer, ...own } = message;
  if (!forwardedFrom || (forwardedFrom.from === person && !questionAnswer)) return message;
  const source = forwardedFrom.id && readableMessage(state, forwardedFrom.id);
  if (source) return { ...forwardMessage(state, source, person, id, time), createdAt };
  // The original can't be found, so the message counts as the sender's own words.
  return { ...own, id, time, createdAt };
}

const copyNote = (state: PairState, reference: SharedNoteSnapshot): SharedNoteSnapshot => ({
  ...sharedNoteView(state, reference),
  ...reference,
});

function copyWish(state: PairState, reference: SharedWishSnapshot): SharedWishSnapshot {
  const { sourceId, sourceMessageId } = reference;
  if (sourceMessageId) {
    const source = readableMessage(state, sourceMessageId)?.sharedWish;
    return source?.sourceId === sourceId ? { ...source, ...reference } : reference;
  }
  const wish = state.wishes.find(({ id }) => id === sourceId);
  return wish ? { ...reference, title: wish.title, description: wishDescription(wish) } : reference;
}

/**
 * Read marks for all unread messages up to the revision `through`. Whoever has read the dialogue has also read those
 * that the phone hasn't loaded.
 */
function unreadUpTo(state: PairState, dialogue: Dialogue, { through }: ActionOf<'CHAT_READ'>): ReadMarks {
  if (typeof through !== 'number') return {};
  const lines = dialogue.unread[state.activePerson].filter(({ written }) => written <= through);
  return chatReadVersions({ ...state, messages: lines.map(({ message }) => message) });
}
