import { withoutAdultSubject } from '@/domain/activities/adultSubjects';
import { projectQuestionMessage } from '@/domain/activities/questionSteps';
import { withTimeZone } from '@/domain/base/localTime';
import { pastAt } from '@/domain/calendar/calendarRules';
import { cardKind } from '@/domain/dialogue/cardKind';
import { heldMessages } from '@/domain/dialogue/messages';
import {
  messageNotificationChannel,
  messageNotificationEnabled,
  messageNotificationTitle,
  messageTarget,
} from '@/domain/dialogue/notifications';
import { genderText } from '@/domain/language/wording';
import { moodDayEnd } from '@/domain/moods/moodRules';
import { HIDDEN_SUBJECT } from '@/domain/pair/adultContent';
import { otherPerson } from '@/domain/pair/persons';
import type { DateSurprise } from '@/domain/records/dates';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { canReadEntry } from '@/domain/space/sharedRecords';
import { dateSurpriseByOwnClock, dateSurpriseKey, dateSurpriseText } from '@/store/dates/dateSurprises';
import { inFormOf, messagePreview } from '@/store/dialogue/messageTexts';
import {
  gameInvitationExpiresAt,
  guessGameOf,
  tableGameOf,
  timedGameInvitation,
} from '@/store/games/gameInvitations';
import { currentMood } from '@/store/moods/currentMood';
import { entryLists } from '@/store/privateEntries';
import type { PairTurn } from './pairs/pairTurn';
import { Missing } from './pairs/state/reading';
import { type SharedState, stateFor } from './pairs/state/sharedState';
import type { Profile } from './profiles';
import type { PushNotice, Services, Statement } from './services';

export type Notices = { userId: string; notices: Notice[] };

/**
 * The notices to be sent when `state` becomes the state of the pair. If they can't be made, that is only logged: the
 * message itself still arrives.
 */
export function noticesOf({ log, now }: Services, turn: PairTurn, state: SharedState): Notices[] {
  try {
    return allNotices(turn, state, now());
  } catch (error) {
    if (error instanceof Missing) throw error;
    log(`A push notice was not made: ${error instanceof Error ? error.stack : error}`);
    return [];
  }
}

function allNotices(turn: PairTurn, state: SharedState, now: number): Notices[] {
  const { account, membership, stored, deletedSince = [] } = turn;
  const { slot, partner } = membership;
  const news = newsIn(heldMessages(stored.state.messages), heldMessages(state.messages), deletedSince);
  if (!partner || news.length === 0) return [];
  const other = otherPerson(slot);
  const members = { [slot]: account, [other]: partner } as Record<Person, Member>;
  return [slot, other].flatMap((reader) => {
    const notices = noticesFor(reader, members, news, slot, state, stored.state, now);
    return notices.length > 0 ? { userId: members[reader].id, notices } : [];
  });
}

/** For how many milliseconds a delivery is remembered, so that a tap on the notice can be noted. */
const REMEMBERED = 30 * 24 * 60 * 60 * 1000;

/** Only the newest phones of a person get notices, since each gets one for every message. */
export const MOST_PHONES = 10;

/** Finds the phones of a person, and stores an id for every notice that a phone is going to get. */
const givingOut = `WITH old AS (DELETE FROM push_deliveries WHERE user_id = $1 AND created_at < $4),
   phone AS (SELECT token FROM push_tokens WHERE user_id = $1 ORDER BY updated_at DESC LIMIT ${MOST_PHONES}),
   sent AS MATERIALIZED (
     SELECT gen_random_uuid() AS id, token, place FROM phone CROSS JOIN generate_series(0, $3::int - 1) place),
   stored AS (
     INSERT INTO push_deliveries (id, user_id, created_at) SELECT id, $1, $2::bigint FROM sent)`;

/** For notices that the server sends right after it has answered this request. */
export const delivering = ({ userId, notices }: Notices, now: number): Statement => [
  `${givingOut} SELECT id, token, place FROM sent ORDER BY token, place`,
  [userId, now, notices.length, now - REMEMBERED],
];

/** For notices that `clockWork` sends later: see `noticesToSend.ts`. */
export const deliveringLater = ({ userId, notices }: Notices, now: number): Statement => [
  `${givingOut} INSERT INTO notices_to_send (id, token, notice, due_at)
   SELECT id, token, ($5::text[])[place + 1], $2 FROM sent`,
  [userId, now, notices.length, now - REMEMBERED, notices.map((notice) => JSON.stringify(notice))],
];

type Delivery = { id: string; token: string; place: number };

/** @param deliveries for each of `all` the rows that `delivering` has answered */
export async function sendNotices(
  services: Services,
  all: Notices[],
  deliveries: unknown[][],
): Promise<void> {
  try {
    for (const [index, { notices }] of all.entries()) {
      for (const { id, token, place } of (deliveries[index] ?? []) as Delivery[]) {
        const notice = notices[place];
        if (notice) await services.push({ ...notice, token, data: { ...notice.data, deliveryId: id } });
      }
    }
  } catch (error) {
    services.log(`A push notice was not sent: ${error instanceof Error ? error.stack : error}`);
  }
}

type Member = { id: string; profile: Profile };
type Notice = Omit<PushNotice, 'token'>;

function noticesFor(
  reader: Person,
  members: Record<Person, Member>,
  news: ChatMessage[],
  sender: Person,
  shared: SharedState,
  before: SharedState,
  now: number,
): Notice[] {
  const profiles = { me: members.me.profile, partner: members.partner.profile };
  return withTimeZone(profiles[reader].timezone, () => {
    const state = stateFor(shared, { slot: reader, profiles, aiSelections: false });
    if (!state.notificationsEnabled) return [];
    const notices = news.flatMap((stored) => {
      if (isPlayedOnOnePhone(state, stored)) return [];
      // The message may hold the partner's answer, which the reader must not see before they have answered themselves.
      const message = ofDailyTask(state, projectQuestionMessage(state, withoutAdultSubject(state, stored)));
      if (!concerns(state, message, sender)) return [];
      const until = newsUntil(state, before, stored, now, profiles[sender].timezone);
      if (until <= now || !messageNotificationEnabled(state.reminders, message)) return [];
      return {
        title: messageNotificationTitle(message),
        body: textOf(state, message, profiles[reader], profiles[otherPerson(reader)]),
        channel: messageNotificationChannel(message),
        data: messageTarget(message) as Record<string, string>,
        // On a phone, a notice replaces an earlier one with the same tag. So a plan that is moved several times has
        // only one notice. A card that a person forwards is news of its own, so its tag is the id of the message.
        tag: (message.from === 'system' && message.targetId) || message.id,
        ...(until < NEVER && { until }),
      };
    });
    return toldOnce(notices);
  });
}

/** One action may add ten photos or all answers of a questionnaire. Of notices that say the same, only one is sent. */
function toldOnce(notices: Notice[]): Notice[] {
  // The last line tells what has happened. The first one may be a question, which is another one each time.
  const newsIn = ({ title, body }: Notice) => `${title}\n${body.split('\n').at(-1)}`;
  const told = notices.map(newsIn);
  return notices.filter((_, index) => told.indexOf(told[index] ?? '') === index);
}

/**
 * New messages, and events that were written again. Reactions and the like are no news.
 *
 * @param deletedSince ids of messages that later actions from the same phone delete. New ones among them are no news
 */
function newsIn(before: ChatMessage[], after: ChatMessage[], deletedSince: string[]): ChatMessage[] {
  let start = 0;
  while (start < after.length && after[start] === before[start]) start += 1;
  const known = new Map(before.slice(start).map((message) => [message.id, message]));
  return after.slice(start).filter((message) => {
    const old = known.get(message.id);
    return old
      ? old.systemEvent?.revision !== message.systemEvent?.revision
      : !deletedSince.includes(message.id);
  });
}

/**
 * An answer to the day's task looks like any other answer. So it gets a `dailyTaskId`, by which the reader's switch for
 * tasks decides about its notice.
 */
function ofDailyTask({ scenarioSessions }: PairState, message: ChatMessage): ChatMessage {
  const { scenarioSessionId: id } = message;
  const session = id ? scenarioSessions.find((each) => each.id === id) : undefined;
  return session?.taskDay ? { ...message, dailyTaskId: session.taskDay } : message;
}

/**
 * In milliseconds. If a date has begun longer ago than this, no notice invites to it, or says that it is under way or
 * cancelled.
 */
const UNDER_WAY = 60 * 60_000;
const NEVER = Number.POSITIVE_INFINITY;

/**
 * Until when a message is news: the partner gets no notice of a plan or an invitation that is over.
 *
 * @param zone the time zone of the sender, in which the day and hour of a plan are meant
 */
function newsUntil(
  state: PairState,
  before: SharedState,
  message: ChatMessage,
  now: number,
  zone: string,
): number {
  const { targetId, systemEvent } = message;
  switch (cardKind(message)) {
    case 'mood':
      return currentMood(state, otherPerson(state.activePerson), now) ? moodDayEnd(now) : now;
    case 'mood-request':
    case 'mood-proposal':
      return moodDayEnd(systemEvent?.updatedAt ?? now);
    case 'table-game': {
      const game = tableGameOf(state, message);
      return game?.status === 'invited' && timedGameInvitation(game) ? gameInvitationExpiresAt(game) : NEVER;
    }
    case 'date-session':
      return systemEvent?.status === 'accepted' ? systemEvent.updatedAt + UNDER_WAY : NEVER;
    case 'date-surprise': {
      const date = secretDateOf(state, message);
      return date ? date.scheduledAt + UNDER_WAY : NEVER;
    }
    case 'plan': {
      // The reader still expects the plan as it is in `before`, the state until now. A cancelled one is only there.
      const plans = [state, before].flatMap(({ sharedEvents }) =>
        sharedEvents.filter(({ id }) => id === targetId),
      );
      if (plans.length > 0) return withTimeZone(zone, () => Math.max(...plans.map(pastAt)));
      // A secret date that was called off has the card of a cancelled plan.
      const secret = state.dateSurprises.find(({ id }) => id === targetId);
      return secret ? secret.scheduledAt + UNDER_WAY : NEVER;
    }
    default:
      return NEVER;
  }
}

/** Looks at the kind of the message first: most are plain words, and for them `dateSurprises` need not be searched. */
function secretDateOf(state: PairState, message: ChatMessage): DateSurprise | undefined {
  if (cardKind(message) !== 'date-surprise') return undefined;
  return state.dateSurprises.find(({ id }) => dateSurpriseKey(id) === message.targetId);
}

/** Whether the message is about a game that both play on one phone. Nobody needs a notice of its turns. */
function isPlayedOnOnePhone(state: PairState, message: ChatMessage): boolean {
  // Searches the games only if the message is about one: there may be thousands.
  const kind = cardKind(message);
  if (kind === 'table-game') return tableGameOf(state, message)?.mode === 'one-device';
  return kind === 'guess-game' && guessGameOf(state, message)?.mode === 'one-device';
}

function concerns(state: PairState, message: ChatMessage, sender: Person): boolean {
  const { from, actor, targetId } = message;
  const reader = state.activePerson;
  // A person's message is for their partner. The application's own messages name their reader in `notificationFor`;
  // without it, nobody gets a notice.
  const { notificationFor = from === 'system' ? undefined : otherPerson(sender) } = message;
  if (notificationFor !== reader) return false;
  // Nobody gets a notice of what they have just done themselves. But their partner's invitation to a secret date may
  // have become due at the same moment.
  if (reader === sender && actor !== otherPerson(reader)) return false;
  // These cards lead to none of the entries below, so the lists need not be read for them.
  if (!targetId || ['date-surprise', 'table-game', 'guess-game'].includes(cardKind(message))) return true;
  // A long list is read from the database only when something looks into it. So the search ends at the first list that
  // has the entry.
  for (const list of entryLists) {
    const entry = state[list].find(({ id }) => id === targetId);
    if (entry) return canReadEntry(entry, reader);
  }
  return true;
}

function textOf(state: PairState, message: ChatMessage, reader: Profile, partner: Profile): string {
  const surprise = secretDateOf(state, message);
  if (surprise) return dateSurpriseText(surprise, dateSurpriseByOwnClock(surprise));
  const text = message.notificationText || message.text || messagePreview(message);
  // Whoever stands beside the phone need not learn what its owner has hidden.
  if (text.includes(HIDDEN_SUBJECT)) return 'В вашем диалоге есть новое.';
  const wording = { gender: reader.gender, partnerGender: partner.gender, partnerName: partner.nickname };
  return inFormOf((authored) => genderText(authored, wording), message, text);
}
