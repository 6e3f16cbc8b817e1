/*
 * Applies dialogue actions to a pair state: it adds, changes and deletes messages and keeps
 * rewards, memories, pins, answers and read marks in step with them. A function here that refuses
 * an action gives back the state object it was given, and `MESSAGE` relies on that to tell whether
 * anything was added. Adding goes through `addMessage` for text and voice alike. Deleting has the
 * most steps, and their order matters, because calling off a game still needs its card in the
 * list.
 */
import { serverNow } from '@/domain/base/clocks';
import { addDays, dayStamp } from '@/domain/base/localTime';
import { sameContent } from '@/domain/base/sameContent';
import { cardKind } from '@/domain/dialogue/cardKind';
import { notificationVersion } from '@/domain/dialogue/dialogueEvents';
import {
  messageOf,
  placeOfMessage,
  withMessage,
  withMessageAt,
  withoutMessageAt,
} from '@/domain/dialogue/messages';
import { extractLinkURLs } from '@/domain/links/linkPreview';
import type { ChatMessage, MessageReactions } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { dailyReward } from '@/domain/rewards/points';
import { hasRubies, RUBY_MESSAGE, rubyDay } from '@/domain/rewards/rubies';
import { isMomentMessage, syncMomentMessages } from '@/domain/space/memories';
import type { ActionOf, AnswerPlace, DialogueAction } from '@/store/actions';
import { withdrawDateSurprise } from '@/store/dates/dateSurprises';
import { awardRubies } from '@/store/rewards/rubyAwards';
import { isAnotherAnswer, isOvertaken, movedAnswer } from '@/store/sessions/answerSession';
import { messageOfStep } from '@/store/sessions/stepEvents';
import { takeBackAnswer } from '@/store/sessions/takenBack';
import { callOff } from './callOff';
import { projectMoodMessage } from './moodMessages';
import { updateChatPin } from './pins';
import { isReaction, normalizeReactions, RECENT_REACTIONS } from './reactions';
import { incomingMessage, markChatRead, withoutMark } from './readMarks';
import { isLinkPreview, restoreMessage } from './storedMessages';
import { validChatVoice } from './voiceMessages';

export function reduceDialogue(state: PairState, action: DialogueAction): PairState {
  switch (action.type) {
    case 'MESSAGE': {
      const next = addMessage(state, action.message, action.now ?? serverNow());
      // A message that arrives as deleted is added first, so that it can still earn its reward,
      // and then taken out. If the id was there already, `next` is `state` and the existing
      // message stays.
      return action.deleted && next !== state
        ? deleteMessage(next, { type: 'MESSAGE_DELETE', id: action.message.id })
        : next;
    }
    case 'VOICE_SEND': {
      const { person, message, now = serverNow() } = action;
      // A voice message can only be sent by the active person in their own name. If `message` is
      // missing, `own` is false, so `message.voice` is never read.
      const own = person === state.activePerson && message?.from === person;
      return own && validChatVoice(message.voice) ? addMessage(state, message, now) : state;
    }
    case 'MESSAGE_LINK_PREVIEW':
      return addLinkPreview(state, action);
    case 'MESSAGE_REACT':
      return toggleReaction(state, action);
    case 'MESSAGE_PIN':
      return togglePin(state, action, action.now ?? serverNow());
    case 'MESSAGE_DELETE':
      return deleteMessage(withdrawDateSurprise(state, action.id, action.now ?? serverNow()), action);
    case 'CHAT_READ':
      return markChatRead(state, action.person, action.versions);
  }
}

// --- Adding a message, and what it earns

function addMessage(state: PairState, sent: unknown, now: number): PairState {
  const message = restoreMessage(sent);
  // An id that is already in the dialogue stops here, so a message that is delivered twice is
  // neither shown nor rewarded twice.
  if (!message || messageOf(state, message.id)) return state;
  // The check is for `undefined`, so a time of 0 counts as a time and is kept.
  const added = withMemory(state, message.createdAt === undefined ? { ...message, createdAt: now } : message);
  const next = withMessage({ ...state, memories: added.memories }, added.message);
  // The reward goes by `now`, not by the message's own `createdAt`: an old message that arrives
  // today counts for today.
  return earnsReward(state, message) ? rewardMessage(next, now) : next;
}

/** A photo becomes a memory. That concerns no other message, so the rest of the dialogue isn't looked at. */
function withMemory(state: PairState, message: ChatMessage) {
  if (!isMomentMessage(message)) return { message, memories: state.memories };
  // The `messages` of the result hold just this one message, so only its first entry and the
  // memories are taken over.
  const { messages, memories } = syncMomentMessages({ ...state, messages: [message] });
  return { message: messages[0] ?? message, memories };
}

/**
 * Only the active person's own messages earn, and forwarded ones don't. Text needs three
 * characters after trimming, or one with rubies. A drawing or a photo is enough in both cases, a
 * voice message only with rubies.
 */
function earnsReward(state: PairState, message: ChatMessage): boolean {
  if (message.from !== state.activePerson || message.forwardedFrom) return false;
  const rubies = hasRubies(state);
  return (
    message.text.trim().length >= (rubies ? 1 : 3) ||
    Boolean(message.imageUri || message.drawing || (rubies && message.voice))
  );
}

function rewardMessage(state: PairState, now: number): PairState {
  const { activePerson: person } = state;
  // The ruby award is keyed by day and person, so a second message on that day repeats the key.
  // Without rubies a message brings 2 points, at most five times a day.
  const rewarded = hasRubies(state)
    ? awardRubies(
        state,
        `ruby:message:${rubyDay(state, now)}:${person}`,
        RUBY_MESSAGE,
        'Первое сообщение за день',
        now,
      )
    : dailyReward(state, 'message', 2, 'За сообщение', 'message', 5, now);

  const { day, count } = rewarded.streaks[person];
  const today = dayStamp(now);
  // The streak has counted today already, so neither it nor the reward for coming back is touched
  // again.
  if (day === today) return rewarded;
  // A streak of 4 that ended on 9 March becomes 5 on 10 March, but starts again at 1 on 11 March.
  const streak = { day: today, count: day === addDays(today, -1) ? count + 1 : 1 };
  const continued = { ...rewarded, streaks: { ...rewarded.streaks, [person]: streak } };
  return dailyReward(continued, 'dialogue', 3, 'Вернулись в диалог', 'message', 1, now);
}

// --- Changing and deleting messages

function addLinkPreview(state: PairState, action: ActionOf<'MESSAGE_LINK_PREVIEW'>): PairState {
  const { id, person, text, preview } = action;
  const place = placeOfMessage(state, id);
  const message = state.messages[place];
  // The action repeats the text that its preview belongs to. If the message now says something
  // else, the preview is dropped.
  if (!message || person !== state.activePerson || message.text !== text) return state;
  if (message.from === 'system' || message.scenarioSessionId) return state;
  if (message.notificationFor && message.notificationFor !== person) return state;
  if (!isLinkPreview(preview) || preview.preview !== 'ready') return state;
  // The address has to be one of the links in the text, so a preview can't show a page that the
  // message doesn't mention.
  if (!extractLinkURLs(text).includes(preview.url)) return state;

  const known = message.linkPreviews ?? [];
  if (known.some((each) => each.url === preview.url && sameContent(each, preview))) return state;
  // There is one preview for each address. With previews of A and B, a new one of A gives B, A.
  const linkPreviews = [...known.filter(({ url }) => url !== preview.url), preview];
  return withMessageAt(state, place, { ...message, linkPreviews });
}

function toggleReaction(state: PairState, { id, emoji }: ActionOf<'MESSAGE_REACT'>): PairState {
  const { activePerson: person } = state;
  const place = placeOfMessage(state, id);
  const message = state.messages[place];
  if (!message || !isReaction(emoji)) return state;
  // A mood is stored as a message of the application. Its author is the partner who feels so.
  const author = projectMoodMessage(message).from;
  if (author === 'system' || author === person) return state;

  // Splits off the active person's emojis, so that `others` carries the partner's along unchanged.
  const { [person]: own = [], ...others }: MessageReactions = normalizeReactions(message.reactions);
  const added = !own.includes(emoji);
  const emojis = added ? [...own, emoji] : own.filter((each) => each !== emoji);
  // When the last emoji is taken off, the person's key goes as well, and no empty list is left
  // behind.
  const reactions = emojis.length > 0 ? { ...others, [person]: emojis } : others;
  const next = withMessageAt(state, place, { ...message, reactions });
  if (!added) return next;

  const recent = state.recentReactionEmojis ?? { me: [], partner: [] };
  // The emoji is removed from its old place before it goes to the front. The list therefore
  // doesn't hold it twice, and the cut drops the one used longest ago.
  const latest = [emoji, ...recent[person].filter((each) => each !== emoji)].slice(0, RECENT_REACTIONS);
  return { ...next, recentReactionEmojis: { ...recent, [person]: latest } };
}

function togglePin(state: PairState, { id, on }: ActionOf<'MESSAGE_PIN'>, now: number): PairState {
  const place = placeOfMessage(state, id);
  const message = state.messages[place];
  // `on` is the wanted state, and if it holds already, nothing happens. Without `on` the
  // comparison is never true, so the pin is switched over.
  if (!message || on === Boolean(message.pinnedAt)) return state;
  const { pinnedAt, ...unpinned } = message;
  const changed = pinnedAt ? unpinned : { ...message, pinnedAt: now };
  // The pin is kept on the message and in the page's own list, so both have to change together.
  return updateChatPin(withMessageAt(state, place, changed), changed);
}

function deleteMessage(state: PairState, action: ActionOf<'MESSAGE_DELETE'>): PairState {
  const { id, withdraws, now = serverNow() } = action;
  // `withdraws` names the session and the card of the answer that is to be taken back. Without it,
  // `session` is undefined and the checks on the answer are skipped.
  const session = withdraws && state.scenarioSessions.find((each) => each.id === withdraws.id);
  const moved = session && movedAnswer(state, session, withdraws);
  if (moved) {
    const place = { ...withdraws, id: moved.session.id, cardId: moved.card.id };
    // The answer now belongs to another session or card. Deleting starts over with the message and
    // place found there, so that all checks below apply to them.
    return deleteMessage(state, { ...action, id: messageOfStep(moved), withdraws: place });
  }
  if (session && (isOvertaken(session, withdraws, now) || isAnotherAnswer(session, withdraws))) return state;
  const place = placeOfMessage(state, id);
  const message = state.messages[place];
  // Even with the message gone, the person's answer may still have to be taken back. Without
  // `withdraws` there is nothing left to do.
  if (!message) return withdraws ? takeBackAnswer(state, { id, ...cardOf(withdraws) }, now) : state;
  if (hasUnseenAnswer(state, message, action)) return state;
  // A game that is called off writes into its card, so the card goes after that.
  const calledOff = callOff(state, message, now);
  // The place is looked up again, because `callOff` may have changed the list and the earlier
  // index could then point to another message.
  const next = updateChatPin(withoutMessageAt(calledOff, placeOfMessage(calledOff, id)), message, true);
  // The read mark goes, too: a later answer, or a later move in a game, may write this message again. Then it has to be
  // unread.
  return withoutMark(takeBackAnswer(next, message, now), id);
}

/** Stands in for the message of a question that the partner has deleted. `takeBackAnswer` finds the answer by it. */
const cardOf = ({ id, cardId }: AnswerPlace) =>
  ({ from: 'system', scenarioSessionId: id, scenarioStepId: cardId }) as const;

/**
 * Whether the message of a question or a game has to stay, because the partner has answered or joined, and the person who
 * deletes it hasn't seen that.
 */
function hasUnseenAnswer(
  { activePerson: person, chatRead, scenarioSessions }: PairState,
  message: ChatMessage,
  { withdraws, seen }: ActionOf<'MESSAGE_DELETE'>,
): boolean {
  const { id, from, forwardedFrom, scenarioSessionId, notificationFor } = message;
  const version = notificationVersion(message);
  // Messages that people wrote, and forwarded copies, can go at any time: no answer hangs on them.
  if (from !== 'system' || forwardedFrom) return false;
  if (['table-game', 'guess-game'].includes(cardKind(message))) {
    // A game stays only if the action says which version was seen and the card has changed since.
    // Without `seen` it can be deleted.
    return notificationFor === person && seen !== undefined && seen !== version;
  }
  if (!scenarioSessionId) return false;
  const session = scenarioSessions.find((each) => each.id === scenarioSessionId);
  const { me, partner } = session?.answers[withdraws?.cardId ?? ''] ?? {};
  // The person wanted to take back their own answer, but the partner has answered as well by now. From then on both can
  // read the two answers, and neither can be taken back.
  if (me && partner) return true;
  // Here a missing `seen` falls back to the stored read mark. If there is none either, an incoming
  // message counts as unseen and stays.
  return incomingMessage(message, person) && (seen ?? chatRead[person][id]) !== version;
}
