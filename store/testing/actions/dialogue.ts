/*
 * Makes up payloads for chat, invitation and mood actions that fit the state at hand. Each maker
 * gets the chances, which hold the state, the time and the random `draw`, and looks in that state
 * for something to act on: a message, an open invitation, a proposal in the right status. Where it
 * finds nothing, it gives undefined or false instead of a payload. The makers only read the state,
 * so one action's result matters to the next only if the caller passes the new state in.
 */
import { extractLinkURLs } from '@/domain/links/linkPreview';
import { moodDayStamp } from '@/domain/moods/moodRules';
import { moodRules } from '@/domain/moods/moodVocabulary';
import { otherPerson } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { DialogueAction, InvitationAction, MoodAction } from '@/store/actions';
import { chatReadVersions } from '@/store/dialogue/readMarks';
import { currentMood } from '@/store/moods/currentMood';
import { isOpenProposal } from '@/store/moods/moodProposals';
import { moodRecommendation } from '@/store/moods/moodRecommendation';
import { type Chances, idAmong, type Makers, seldom } from '@/store/testing/chances';
import { date, person, preview, text, title } from './contents';

/**
 * Given `fields` replace the random variation. They are spread last, so they also win over the
 * basic values, as the empty text of a voice message does.
 */
function message(chances: Chances, fields?: Partial<ChatMessage>): ChatMessage {
  const { state, draw } = chances;
  const quoted = draw.one(state.messages);
  const own = { id: draw.id(), from: state.activePerson, text: text(chances), time: '12:00' };
  // The two empty entries give a plain message two places in the list, against one for each other
  // variation.
  const sent: Partial<ChatMessage>[] = [
    {},
    {},
    { imageUri: `brenta-file:remote/${draw.whole(5)}.jpg` },
    { drawing: ['#000|M0 0'] },
    { file: { uri: 'brenta-file:remote/a.pdf', name: 'Билеты.pdf', size: 5 } },
    { location: { latitude: 55.7, longitude: 37.6 } },
    { from: otherPerson(state.activePerson) },
  ];
  // Replies and forwards need an earlier message, so an empty chat can't produce them.
  if (quoted) {
    const { id, from, time } = quoted;
    sent.push(
      { replyTo: { id, from, text: quoted.text, hasDrawing: false } },
      { forwardedFrom: { from, time } },
    );
  }
  return { ...own, ...(fields ?? draw.one(sent)) };
}

export const dialogueActions: Makers<DialogueAction['type'] | InvitationAction['type']> = {
  MESSAGE: (chances) => ({ message: message(chances) }),
  VOICE_SEND: (chances) => {
    const voice = { uri: 'brenta-file:remote/a.m4a', seconds: 2, mimeType: 'audio/mp4' };
    return { ...person(chances), message: message(chances, { voice, text: '' }) };
  },
  MESSAGE_LINK_PREVIEW: (chances) => {
    const linked = chances.state.messages.filter(
      ({ from, text }) => from !== 'system' && text.includes('http'),
    );
    const found = chances.draw.one(linked);
    const url = found && chances.draw.one(extractLinkURLs(found.text));
    return url && { ...person(chances), id: found.id, text: found.text, preview: preview(url) };
  },
  MESSAGE_REACT: ({ state, draw }) => {
    // A person reacts to the partner's messages only, not to their own or to those from 'system'.
    const id = draw.one(state.messages.filter(({ from }) => from === otherPerson(state.activePerson)))?.id;
    return id !== undefined && { id, emoji: draw.one(['❤️', '🔥', '👍']) ?? '' };
  },
  MESSAGE_PIN: idAmong(({ messages }) => messages),
  MESSAGE_DELETE: seldom(idAmong(({ messages }) => messages)),
  // Spreading false adds no field, so about half of these actions carry no `versions` at all.
  CHAT_READ: (chances) => ({
    ...person(chances),
    ...(chances.draw.chance(0.5) && { versions: chatReadVersions(chances.state) }),
  }),
  INVITE: (chances) => {
    const subject = chances.draw.chance(0.3) ? { dateId: date(chances) } : { gameId: 'draw' };
    return { title: title(chances), ...subject };
  },
  INVITE_ACCEPT: idAmong(({ messages }) =>
    messages.filter(({ invitation }) => invitation?.status === 'open'),
  ),
  INVITE_COMPLETE: idAmong(({ messages }) =>
    messages.filter(({ invitation }) => invitation?.status === 'accepted'),
  ),
};

/** Whether a mood may change now. While a proposal is open that is rare, since a new mood would end it. */
const mayChange = ({ state, draw }: Chances) =>
  draw.chance(0.02) || !state.moodProposals.some(isOpenProposal);

export const moodActions: Makers<MoodAction['type']> = {
  MOOD_REQUEST: () => ({}),
  MOOD_SAVE: (chances) => {
    const { state, draw, now } = chances;
    // Without a current mood the save goes ahead even while a proposal is open. `mayChange` holds
    // back only the replacing of a mood.
    if (currentMood(state, state.activePerson, now) && !mayChange(chances)) return undefined;
    const rule = draw.one(moodRules);
    const need = draw.one(rule?.needs ?? [])?.id;
    return rule && { ...person(chances), day: moodDayStamp(now), mood: rule.value, need };
  },
  MOOD: (chances) =>
    mayChange(chances) && { mood: chances.draw.one(['Норм', 'На подъёме', 'Грустно'] as const) ?? 'Норм' },
  MOOD_CARE: (chances) => mayChange(chances) && { care: chances.draw.chance(0.5) ? 'support' : 'space' },
  MOOD_TICK: () => ({}),
  MOOD_NEXT: ({ state, now }) => {
    // The context is worked out from the same state and time as the action, so it matches what the
    // recommendation is at that moment.
    const { context, candidate } = moodRecommendation(state, now);
    return candidate && { context };
  },
  MOOD_PROPOSE: ({ state, now }) => {
    const { context, candidate } = moodRecommendation(state, now);
    return candidate && { context, key: candidate.key };
  },
  MOOD_RESPOND: ({ state, draw }) => {
    const id = draw.one(state.moodProposals.filter(({ status }) => status === 'pending'))?.id;
    // Three of the five entries accept, because `MOOD_CONFIRM` finds its proposals only among
    // accepted ones.
    const response =
      draw.one(['accepted', 'accepted', 'accepted', 'alternative', 'declined'] as const) ?? 'accepted';
    return id !== undefined && { id, response };
  },
  MOOD_CONFIRM: idAmong(({ moodProposals }) => moodProposals.filter(({ status }) => status === 'accepted')),
  MOOD_FEEDBACK: ({ state, draw }) => {
    const id = draw.one(state.moodProposals.filter(({ status }) => status === 'completed'))?.id;
    return id !== undefined && { id, choice: draw.chance(0.5) ? 'repeat' : 'different' };
  },
};
