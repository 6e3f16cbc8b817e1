import {
  isAdultActivity,
  isAdultMessage,
  isAdultSession,
  isOfOneAlone,
} from '@/domain/activities/adultSubjects';
import { asksForMedia, mediaAnswer } from '@/domain/activities/answers';
import { scenarioStepRevealed } from '@/domain/activities/questionSteps';
import { serverNow } from '@/domain/base/clocks';
import type { Visibility } from '@/domain/base/common';
import { hashUnits } from '@/domain/base/hash';
import { hasMoreThanPictures } from '@/domain/dialogue/messageContent';
import { newestMessages } from '@/domain/dialogue/messages';
import { cutText } from '@/domain/language/cutText';
import { moodDetail, moodLabel } from '@/domain/moods/moodRules';
import { todaysMood } from '@/domain/moods/todaysMoods';
import { isMinorAmong } from '@/domain/pair/adultContent';
import { persons } from '@/domain/pair/persons';
import {
  isMyNuancesSession,
  myNuancesAnswered,
  myNuancesAnswerText,
  withoutAdultOptions,
} from '@/domain/questionnaire/questionnaire';
import type { AiSourceKind, AiSourceReference, AiSourceSnippet } from '@/domain/records/ai';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { SavedMoment } from '@/domain/records/moments';
import type { MoodRecord } from '@/domain/records/moods';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { momentContent } from '@/domain/space/moments';
import { adultMoments } from '@/domain/space/readableMoments';
import { aiPreferences, aiSourceAllowed } from './aiConsent';

/**
 * What the server may read to make activities for a pair: small texts, each with a token. When the token changes, the
 * text has changed. The server and both phones work out these texts on their own, so they have to come out the same
 * everywhere.
 */

const LONGEST_TEXT = 1600;
const RECENT_MESSAGES = 60;

export const aiTextToken = (text: string): string => `${hashUnits(text).toString(16)}:${text.length}`;

const snippetText = (text: string): string => cutText(text.trim(), LONGEST_TEXT);

/** A list, so that a source without words adds nothing. */
function snippet(kind: AiSourceKind, id: string, source: string, at?: number): AiSourceSnippet[] {
  const text = snippetText(source);
  if (!text) return [];
  return [{ id, kind, text, token: aiTextToken(text), ...(at ? { at } : undefined) }];
}

const lines = (...parts: (string | undefined)[]): string => parts.filter(Boolean).join('\n');

type Names = Pick<PairState, 'selfName' | 'partnerName'>;

const nameOf = (state: Names, person: string): string =>
  person === 'me' ? state.selfName : state.partnerName;

type Dated = { createdAt?: number; updatedAt?: number };

const changedAt = ({ createdAt, updatedAt }: Dated) => updatedAt ?? createdAt;

const shared = <Entry extends { visibility?: Visibility }>(entries: readonly Entry[]): Entry[] =>
  entries.filter(({ visibility }) => visibility !== 'private');

/**
 * All texts from which the server may make activities for the pair now, by what the partners allow. Texts for adults
 * are left out, since either partner may have 18+ switched off, or switch it off later.
 */
export function collectAiSources(
  state: PairState,
  messages: readonly ChatMessage[] = newestMessages(state, RECENT_MESSAGES),
  consenting: readonly Person[] = persons,
  now: number = serverNow(),
  timeZone?: string | null,
): AiSourceSnippet[] {
  const allowed = (kind: AiSourceKind) => aiSourceAllowed(state, kind, consenting);
  const found = consenting.flatMap((person) => personalSnippets(state, person, now, timeZone));
  if (allowed('notes')) {
    for (const note of shared(state.notes)) {
      const text = lines(note.title, note.text, ...(note.checks ?? []).map((check) => check.text));
      found.push(...snippet('notes', `note:${note.id}`, text, changedAt(note)));
    }
  }
  if (allowed('wishes')) {
    for (const wish of shared(state.wishes)) {
      const text = lines(wish.title, wish.description, wish.subtitle);
      found.push(...snippet('wishes', `wish:${wish.id}`, text, changedAt(wish)));
    }
    for (const event of shared(state.sharedEvents)) {
      if (isAdultActivity(state, event.activity?.id)) continue;
      const text = lines(event.title, event.isoDate, event.note);
      found.push(...snippet('wishes', `event:${event.id}`, text, changedAt(event)));
    }
  }
  if (allowed('moments')) {
    const adult = adultMoments(state);
    for (const memory of shared(state.memories)) {
      if (adult.mediaIds.has(memory.id)) continue;
      found.push(...snippet('moments', `memory:${memory.id}`, memory.title, changedAt(memory)));
    }
    for (const moment of state.savedMoments ?? []) {
      if (adult.moments.has(moment) || !momentOpen(state, moment, timeZone)) continue;
      const answers = Object.values(moment.answers).filter((answer) => !mediaAnswer(answer));
      const text = lines(moment.title, moment.question, ...answers);
      found.push(...snippet('moments', `moment:${moment.id}`, text, moment.createdAt));
    }
  }
  if (allowed('answers')) {
    for (const session of state.scenarioSessions) found.push(...answerSnippets(state, session, timeZone));
  }
  if (allowed('chat')) {
    for (const message of messages.slice(-RECENT_MESSAGES).filter(plainMessage)) {
      if (isAdultMessage(state, message)) continue;
      const text = `${nameOf(state, message.from)}: ${message.text}`;
      found.push(...snippet('chat', `message:${message.id}`, text, message.createdAt));
    }
  }
  return found;
}

// Texts from one person: their questionnaire and today's mood

const answerHeadings = ['Помогает в трудный момент: ', 'Мешает в трудный момент: ', 'Любит вместе: '];

function personalSnippets(
  state: PairState,
  person: Person,
  now: number,
  timeZone?: string | null,
): AiSourceSnippet[] {
  if (!aiPreferences(state, person).enabled) return [];
  const found: AiSourceSnippet[] = [];
  const questionnaire = state.personalNuances[person];
  // The partners see each other's answers only once both have filled in the questionnaire.
  if (questionnaire && persons.every((each) => state.personalNuances[each])) {
    questionnaire.answers.forEach((answer, index) => {
      if (!myNuancesAnswered(answer)) return;
      const text = `${nameOf(state, person)}; ${answerHeadings[index]}${myNuancesAnswerText(answer, index)}`;
      found.push(...snippet('nuances', `nuances:${person}:${index}`, text, questionnaire.updatedAt));
    });
  }
  const mood = todaysMood(state, person, now, timeZone);
  if (mood) found.push(...snippet('mood', `mood:${person}`, moodText(state, person, mood), mood.at));
  return found;
}

function moodText(state: Names, person: Person, mood: MoodRecord): string {
  const detail = moodDetail(mood);
  return `${nameOf(state, person)}: ${moodLabel(mood.value)}${detail ? `; ${detail}` : ''}`;
}

// Texts from answers that both partners have given

function answerSnippets(
  state: PairState,
  session: ScenarioSession,
  timeZone?: string | null,
): AiSourceSnippet[] {
  if (isAdultSession(state, session) || !aiCardsStand(state, session, timeZone)) return [];
  const withMinor = isMyNuancesSession(session.id) && isMinorAmong(state);
  return session.cards.flatMap((card) => {
    const { me, partner } = session.answers[card.id] ?? {};
    if (!me || !partner || asksForMedia(card) || !scenarioStepRevealed(session, card.id)) return [];
    if (withMinor && [me, partner].some((answer) => withoutAdultOptions(answer) !== answer)) return [];
    const text = `${card.prompt ?? ''}\n${state.selfName}: ${me}\n${state.partnerName}: ${partner}`;
    return snippet('answers', `answer:${session.id}:${card.id}`, text, session.endedAt ?? session.createdAt);
  });
}

function momentOpen(state: PairState, moment: SavedMoment, timeZone?: string | null): boolean {
  if (moment.paired && !persons.every((person) => moment.answers[person])) return false;
  const session = state.scenarioSessions.find(({ id }) => id === moment.source.id);
  if (session && !aiCardsStand(state, session, timeZone)) return false;
  return persons.every((activePerson) => momentContent({ ...state, activePerson }, moment.source));
}

/**
 * Whether the AI cards of a session still count: they aren't retired, and what they were made from is still allowed.
 * Otherwise the server makes no new activities from their answers.
 */
function aiCardsStand(state: PairState, session: ScenarioSession, timeZone?: string | null): boolean {
  return session.cards.every(({ id }) => {
    if (!isAiCardId(id)) return true;
    const card = state.aiCards?.find((each) => each.id === id);
    return (
      card !== undefined &&
      !card.retired &&
      card.sources.every((source) => aiReferenceAllowed(state, source, timeZone))
    );
  });
}

export const isAiCardId = (id: string): boolean => id.startsWith('ai-');

// Texts from the dialogue: only plain messages

const links = [
  'forwardedFrom',
  'momentId',
  'scenarioSessionId',
  'checkinSessionId',
  'questionAnswer',
  'invitation',
  'eventKind',
  'moodMessage',
] as const satisfies (keyof ChatMessage)[];

/** Whether a message is plain words or a picture that a person sent here: not forwarded, no card and no answer. */
const plainMessage = (message: ChatMessage): boolean =>
  message.from !== 'system' &&
  !isOfOneAlone(message.id) &&
  !hasMoreThanPictures(message) &&
  links.every((field) => !message[field]);

// Whether the texts from which a card was made may still be used

/**
 * Whether a source that a card names may still be used. A mood must also be the same as when the card was made; whether
 * other sources have changed is for `invalidateAiCards` to find out.
 */
export function aiReferenceAllowed(
  state: Names & Pick<PairState, 'aiPreferences' | 'moods'>,
  { id, kind, token }: AiSourceReference,
  timeZone?: string | null,
): boolean {
  if (!aiSourceAllowed(state, kind)) return false;
  if (kind !== 'nuances' && kind !== 'mood') return true;
  const person = persons.find((each) => each === id.split(':')[1]);
  if (!person || !aiPreferences(state, person).enabled) return false;
  if (kind === 'nuances') return true;
  const mood = todaysMood(state, person, serverNow(), timeZone);
  return mood !== undefined && aiTextToken(snippetText(moodText(state, person, mood))) === token;
}
