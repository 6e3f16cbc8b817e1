import { serverNow } from '@/domain/base/clocks';
import { derivedId } from '@/domain/base/hash';
import { utcOffset } from '@/domain/base/localTime';
import { notificationVersion, upsertDialogueEvent } from '@/domain/dialogue/dialogueEvents';
import {
  messageOf,
  messagesNamed,
  moodsOf,
  placeOfEvent,
  placeOfMessage,
  unsettledMessages,
  withMessageAt,
} from '@/domain/dialogue/messages';
import {
  isKnownMood,
  isMoodSaveDay,
  moodCare,
  moodDayStamp,
  normalizeMoodNeed,
} from '@/domain/moods/moodRules';
import { otherPerson } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { MoodCare, MoodRecord, MoodValue } from '@/domain/records/moods';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ActionOf, MoodAction } from '@/store/actions';
import { messageMood, moodMessageText } from '@/store/dialogue/moodMessages';
import { awardMoodRubies } from '@/store/rewards/moodAward';
import { currentMood, isDistressed } from './currentMood';
import {
  confirmProposal,
  expireMoodProposals,
  nextRecommendation,
  propose,
  respond,
  saveFeedback,
} from './moodProposals';

/**
 * The partners say how they feel today, and may propose to each other what the two moods recommend. Every
 * change of a mood closes the open proposals, since they were made for the moods before.
 */
export function reduceMood(state: PairState, action: MoodAction): PairState {
  const time = action.now ?? serverNow();
  if (setsMood.has(action.type) && isOutdated(state, time)) return state;
  switch (action.type) {
    case 'MOOD_REQUEST':
      return requestMood(state, time);
    case 'MOOD_SAVE':
      return saveMood(state, action, time);
    case 'MOOD': {
      const { mood } = action;
      if (!canChoose(mood) || currentMood(state, state.activePerson, time)?.value === mood) return state;
      return awardMoodRubies(setMood(state, { value: mood, at: time }), time);
    }
    case 'MOOD_CARE': {
      const { care } = action;
      const mood = currentMood(state, state.activePerson, time);
      if (!mood || !isDistressed(mood.value) || !isCare(care) || care === mood.care) return state;
      return setMood(state, { value: mood.value, at: time, care });
    }
    case 'MOOD_TICK': {
      const settled = expireMoodProposals(state, time);
      const moodDay = moodDayStamp(time);
      return settled.moodDay === moodDay ? settled : { ...settled, moodDay };
    }
    case 'MOOD_NEXT':
      return nextRecommendation(state, action.context, time);
    case 'MOOD_PROPOSE':
      return propose(state, action, time);
    case 'MOOD_RESPOND':
      return respond(state, action, time);
    case 'MOOD_CONFIRM':
      return confirmProposal(state, action.id, time);
    case 'MOOD_FEEDBACK':
      return saveFeedback(state, action, time);
    default:
      action satisfies never;
      return state;
  }
}

const setsMood = new Set<MoodAction['type']>(['MOOD_SAVE', 'MOOD', 'MOOD_CARE']);

/**
 * The clocks of a person's devices may differ by this much, in ms. Of two moods that lie closer together, the one that
 * arrives later counts.
 */
const CLOCKS_APART = 5 * 60_000;

/** Whether the person has chosen a newer mood on another device, while this action waited for a connection. */
function isOutdated({ moods, activePerson }: PairState, time: number): boolean {
  const stored = moods[activePerson];
  return Boolean(stored && stored.at - time > CLOCKS_APART);
}

/** Nobody chooses "Скучаю" any more, though older records have it. */
const canChoose = (mood: unknown): mood is MoodValue => isKnownMood(mood) && mood !== 'Скучаю';
const isCare = (care: unknown): care is MoodCare => care === 'support' || care === 'space';

export const moodRequestMark = 'mood-request:';
export const moodRequestKey = (asked: Person, time: number) =>
  `${moodRequestMark}${asked}:${moodDayStamp(time)}`;

/** Whether somebody was asked today how they feel. A deleted question doesn't count. */
export const isAskedForMood = (state: Pick<PairState, 'messages'>, asked: Person, time: number): boolean =>
  placeOfEvent(state, moodRequestKey(asked, time)) >= 0;

/** Asks the partner how they feel, at most once a day. */
function requestMood(state: PairState, time: number): PairState {
  const { activePerson } = state;
  const asked = otherPerson(activePerson);
  const mood = state.moods[asked];
  // The question may arrive late, and the partner may have chosen a mood since it was asked.
  if (currentMood(state, asked, time) || (mood && mood.at > time)) return state;
  if (isAskedForMood(state, asked, time)) return state;
  const key = moodRequestKey(asked, time);
  return upsertDialogueEvent(
    state,
    { kind: 'invitation', key, status: 'pending' },
    {
      text: 'Как ты сегодня?',
      notificationText: 'Как ты сегодня? Выбери настроение.',
      targetId: key,
      actor: activePerson,
      notificationFor: asked,
    },
    time,
  );
}

function saveMood(state: PairState, action: ActionOf<'MOOD_SAVE'>, time: number): PairState {
  const { person, day, mood } = action;
  if (person !== state.activePerson || !isMoodSaveDay(day, time) || !canChoose(mood)) return state;
  const need = normalizeMoodNeed(mood, action.need);
  const care = moodCare(mood, need, isCare(action.care) ? action.care : undefined);
  const previous = currentMood(state, person, time);
  if (previous?.value === mood && previous.care === care && previous.need === need) return state;
  const saved = setMood(state, { value: mood, at: time, ...(care && { care }), ...(need && { need }) });
  return previous?.value === mood ? saved : awardMoodRubies(saved, time);
}

function setMood(state: PairState, chosen: MoodRecord): PairState {
  const { activePerson, moods } = state;
  const mood = { ...chosen, offset: utcOffset(chosen.at) };
  const next = {
    ...state,
    mood: mood.value,
    moodDay: moodDayStamp(mood.at),
    moods: { ...moods, [activePerson]: mood },
  };
  return announceMoodChange(state, expireMoodProposals(next, mood.at), mood.at);
}

/** Writes the person's new mood into the dialogue, and marks the partner's questions about it as answered. */
function announceMoodChange(previous: PairState, next: PairState, time: number): PairState {
  const { activePerson } = next;
  const mood = currentMood(next, activePerson, time);
  if (!mood) return next;
  const answered = answerRequests(next);
  const text = moodMessageText(mood);
  const told = { from: activePerson, moodMessage: { ...mood }, text, notificationText: text };
  const other = otherPerson(activePerson);
  const tell = () =>
    upsertDialogueEvent(
      answered,
      { kind: 'mood', key: newMoodKey(answered, mood) },
      { ...told, actor: activePerson, notificationFor: other },
      time,
    );
  if (currentMood(previous, activePerson, time)?.value !== mood.value) return tell();

  // The same mood with another need: corrects today's message in place, and doesn't notify the partner again.
  const message = messagesNamed(answered.messages, moodsOf(activePerson)).findLast(
    ({ forwardedFrom, systemEvent, actor }) =>
      !forwardedFrom && systemEvent?.kind === 'mood' && actor === activePerson,
  );
  if (
    message?.createdAt === undefined ||
    moodDayStamp(message.createdAt) !== moodDayStamp(time) ||
    messageMood(message)?.value !== mood.value ||
    message.text === text
  ) {
    return answered;
  }
  // Once the partner has read the message, it stays as it is. The new words then get a message of their own.
  if (next.chatRead[other][message.id] === notificationVersion(message)) return tell();
  return withMessageAt(answered, placeOfMessage(answered, message.id), { ...message, ...told });
}

function newMoodKey(state: PairState, { value, at }: MoodRecord): string {
  for (let count = 1; ; count += 1) {
    const key = `mood-change:${derivedId(at, ['MOOD', state.activePerson, value, count], 6)}`;
    // There is such a message already if the person chose this mood, another one and this one again in one millisecond.
    if (!messageOf(state, key)) return key;
  }
}

function answerRequests(state: PairState): PairState {
  let answered = state;
  for (const message of unsettledMessages(state)) {
    const { systemEvent, targetId, notificationFor } = message;
    if (systemEvent?.status !== 'pending' || notificationFor !== state.activePerson) continue;
    if (!targetId?.startsWith(moodRequestMark)) continue;
    const event: ChatMessage = { ...message, systemEvent: { ...systemEvent, status: 'completed' } };
    answered = withMessageAt(answered, placeOfMessage(answered, message.id), event);
  }
  return answered;
}
