import type { Person } from '@/domain/base/common';
import { otherPerson } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { Membership } from '@/server/functions/accounts';
import { Refusal } from '@/server/functions/refusal';
import type { Database, Statement } from '@/server/functions/services';
import type { StoreAction } from '@/store/actions';
import { dateSurpriseKey } from '@/store/dates/dateSurprises';
import { withoutBelongings } from './belongings';
import { layout } from './carryOver';
import type { MadeAlone } from './madeAlone';
import type { SharedState } from './sharedState';

/**
 * Two who have just met. A code can reach the wrong person, so their pair is nobody's common past until each of them has
 * said or done something in it: whoever goes takes along what they have brought or made, and for the one who stays it is as
 * if nobody had come.
 *
 * What each of them had is kept until then: a guest's in the pair that they have put aside, and a host's in a copy beside
 * the state that is in use. When the two part, one of them at most has done anything. So the other one gets theirs back as it
 * was, whatever has been done to it.
 */
export type LivedBy = Person | 'nobody';

// --- Until when

/** What a phone sends by itself, and what somebody sets for themselves alone. */
const nobodysDeeds = new Set<StoreAction['type']>([
  'AI_PREFERENCES',
  'BROWSE_HINT_SEEN',
  'CALENDAR_REMINDER',
  'CALENDAR_REMINDERS',
  'CALENDAR_TICK',
  'CHAT_READ',
  'DAILY_TASK_TICK',
  'HEART_TICK',
  'MESSAGE_LINK_PREVIEW',
  'MOOD_TICK',
  'NOTE_LINK_PREVIEW',
  'NOTIFICATIONS',
  'REMINDER',
  'RUBY_VISIT',
  'SPARK_ADULT',
  'SUGGESTION_DISMISS',
  'TASK_ENSURE',
  'TIER',
  'WISH_PREVIEW',
]);

/** The set-up writes the birthday into the calendar. */
const isDeed = (action: StoreAction) =>
  !nobodysDeeds.has(action.type) && !(action.type === 'EVENT_SAVE' && action.event.profileKey);

/** Belongs to an action that changes the pair's state. */
export function notingDeed({ livedBy, slot, pairId, stateId }: Membership, action: StoreAction): Statement[] {
  if (livedBy === null || livedBy === slot || !isDeed(action)) return [];
  if (livedBy !== 'nobody') return becomingPast(pairId, stateId);
  return [['UPDATE pair_states SET lived_by = $2 WHERE id = $1', [stateId, slot]]];
}

/** What speaks to the partner. */
const words = new Set<StoreAction['type']>([
  'ACTIVITY_START',
  'DATE_SESSION_START',
  'GUESS_START',
  'INVITE',
  'MESSAGE',
  'MOOD_PROPOSE',
  'MOOD_REQUEST',
  'QUESTION_SEND',
  'SCENARIO_ANSWER',
  'SCENARIO_PROPOSE',
  'SCENARIO_START',
  'TABLE_GAME_START',
  'TASK_COMPLETE',
  'VOICE_SEND',
]);

/** Whether it was said to somebody who has gone before it arrives, as if they had never been here. */
const isForVisitor = ({ companion }: Membership, { to }: StoreAction) => to !== undefined && to !== companion;

/** What was said to one isn't for another. */
export function refuseForOthers(membership: Membership, action: StoreAction): void {
  const hears = words.has(action.type) && isForVisitor(membership, action) && membership.companion;
  if (hears) throw new Refusal('STALE_ACTION');
}

/** Belongs to an action that changes the pair's state. */
export function notingWords(membership: Membership, action: StoreAction): Statement[] {
  const isForOne = membership.livedBy !== null || isForVisitor(membership, action);
  return isForOne && words.has(action.type) ? [notingVisitor(membership.pairId)] : [];
}

/** Something was said here to one who may go, or has gone. Whoever comes next must not read it: they meet elsewhere. */
export const notingVisitor = (pairId: string): Statement => [
  'UPDATE pair_states SET had_visitor = true FROM pairs WHERE pairs.id = $1 AND pair_states.id = state_id',
  [pairId],
];

/**
 * From now on the two have a common past. Whoever has read just before that leaving would cost them nothing is asked again, as
 * after a change of the members.
 */
export const becomingPast = (pairId: string, stateId: string): Statement[] => [
  ['UPDATE pair_states SET lived_by = NULL, brought = NULL WHERE id = $1', [stateId]],
  ['UPDATE pairs SET members_revision = members_revision + 1 WHERE id = $1', [pairId]],
  ['DELETE FROM pair_states WHERE pair_id = $1 AND id <> $2', [pairId, stateId]],
];

/** @param brought with what each of them has come */
export async function noteMeeting(
  database: Database,
  pairId: string,
  brought: Partial<Brought>,
  at: number,
): Promise<void> {
  await database.query(
    `UPDATE pair_states SET lived_by = 'nobody', brought = $2 FROM pairs
     WHERE pairs.id = $1 AND pair_states.id = state_id`,
    [pairId, JSON.stringify({ ...brought, at })],
  );
}

export async function broughtTo(database: Database, stateId: string): Promise<Brought> {
  const [row] = await database.query<{ brought: string }>('SELECT brought FROM pair_states WHERE id = $1', [
    stateId,
  ]);
  return JSON.parse(row?.brought ?? '{}');
}

// --- What a host had

/** Puts a copy beside the state that is in use. */
export async function keepCopy(database: Database, stateId: string): Promise<void> {
  const copy = [stateId, crypto.randomUUID()];
  // Its messages go by other names: an earlier layout has them described anew, should anybody ever need them.
  await database.query(
    `INSERT INTO pair_states (id, pair_id, me_id, partner_id, dialogue_revision, dialogue_length, due_at, layout)
     SELECT $2, pair_id, me_id, partner_id, dialogue_revision, dialogue_length, due_at, least(layout, $3)
     FROM pair_states WHERE id = $1`,
    [...copy, layout.current - 1],
  );
  await database.query(
    `INSERT INTO state_fields (state_id, field, part, content, written, summary, files)
     SELECT $2, field, part, content, written, summary, files FROM state_fields WHERE state_id = $1`,
    copy,
  );
  await database.query(
    `INSERT INTO messages (state_id, position, content, written, touched, seen_by_me, seen_by_partner)
     SELECT $2, position, content, written, touched, seen_by_me, seen_by_partner FROM messages
     WHERE state_id = $1 AND content <> ''`,
    copy,
  );
}

/** The copy of what somebody had here before they were two, if they were here. */
export async function copyIn(
  database: Database,
  { pairId, stateId }: Pick<Membership, 'pairId' | 'stateId'>,
): Promise<{ id: string; host: Person } | undefined> {
  const [copy] = await database.query<{ id: string; host: Person }>(
    `SELECT id, CASE WHEN me_id IS NULL THEN 'partner' ELSE 'me' END AS host
     FROM pair_states WHERE pair_id = $1 AND id <> $2`,
    [pairId, stateId],
  );
  return copy;
}

/** Puts the copy in the place of the state that was in use. */
export async function takeCopy(
  database: Database,
  { pairId, stateId }: Pick<Membership, 'pairId' | 'stateId'>,
  copy: string,
  revision: number,
): Promise<void> {
  await database.query('UPDATE pairs SET state_id = $2 WHERE id = $1', [pairId, copy]);
  await database.query('DELETE FROM pair_states WHERE id = $1', [stateId]);
  // Phones know the messages as they have become meanwhile.
  await database.query('UPDATE pair_states SET dialogue_revision = $2 WHERE id = $1', [copy, revision]);
  await database.query('UPDATE messages SET written = $2, touched = $2 WHERE state_id = $1', [
    copy,
    revision,
  ]);
}

/** The state in use stays, and is that of one person again. */
export async function forgetStranger(
  database: Database,
  { pairId, stateId, slot }: Membership,
): Promise<void> {
  for (const [sql, values] of becomingPast(pairId, stateId)) await database.query(sql, values);
  const column = slot === 'me' ? 'partner_id' : 'me_id';
  await database.query(`UPDATE pair_states SET ${column} = NULL WHERE id = $1`, [stateId]);
}

// --- What belongs to whom

/** By list of the state, what tells its records apart. */
type Records = Record<keyof ReturnType<typeof recordsIn>, string[]>;

export type Brought = Record<Person, Records> & {
  /** When they have met. */
  at?: number;
};

const idsOf = (records: { id: string }[]) => records.map(({ id }) => id);

/** Of all that comes along with somebody. */
const recordsIn = (state: SharedState | MadeAlone) => ({
  notes: idsOf(state.notes),
  wishes: idsOf(state.wishes),
  memories: idsOf(state.memories),
  savedMoments: idsOf(state.savedMoments),
  sharedEvents: idsOf(state.sharedEvents),
  favoriteActivities: state.favoriteActivities.map(favouriteKey),
  aliasWords: state.aliasWords ?? [],
  togetherSince: [state.togetherSince],
});

const favouriteKey = ({ kind, id }: { kind: string; id: string }) => `${kind}:${id}`;

/**
 * What has come with somebody.
 *
 * @param made what both have is theirs as well
 */
export function broughtBy(before: SharedState | undefined, after: SharedState, made?: MadeAlone): Records {
  const there = before && recordsIn(before);
  const own = made && recordsIn(made);
  const named = Object.entries(recordsIn(after)).map(([list, keys]) => {
    const known = new Set(there?.[list as keyof Records]);
    const theirs = new Set(isByContent(list) ? own?.[list as keyof Records] : []);
    return [list, keys.filter((key) => theirs.has(key) || !known.has(key))];
  });
  return Object.fromEntries(named);
}

const isByContent = (list: string) => ['favoriteActivities', 'aliasWords', 'togetherSince'].includes(list);

/** The state as if this one of the two had never been there. They have done nothing in it. */
export function withoutStranger(shared: SharedState, slot: Person, brought: Brought): SharedState {
  const state = withoutBelongings(shared, slot);
  const isLeft = (list: keyof Records) => {
    const kept = new Set(brought[otherPerson(slot)][list]);
    const gone = new Set(brought[slot][list].filter((key) => !kept.has(key)));
    return (key: string) => !gone.has(key);
  };
  const left = <Each extends { id: string }>(list: keyof Records, records: Each[]) => {
    const isOne = isLeft(list);
    return records.filter(({ id }) => isOne(id));
  };
  const isFavourite = isLeft('favoriteActivities');
  const isWish = isLeft('wishes');
  const favoriteActivities = state.favoriteActivities.filter((item) => isFavourite(favouriteKey(item)));
  const { [slot]: _nuances, ...personalNuances } = state.personalNuances;
  // While somebody is alone, nobody is told of a secret date.
  const told = state.dateSurprises.filter(({ notifiedAt }) => notifiedAt !== undefined);
  const cards = new Set(told.map(({ id }) => dateSurpriseKey(id)));
  const isGone = ({ from, targetId = '' }: ChatMessage) => from === slot || cards.has(targetId);
  const words = new Set(state.messages.flatMap((message) => (isGone(message) ? message.id : [])));
  return {
    ...state,
    messages: state.messages.flatMap((message) => {
      if (words.has(message.id)) return [];
      return words.has(message.replyTo?.id ?? '') ? { ...message, replyTo: undefined } : message;
    }),
    notes: left('notes', state.notes),
    wishes: left('wishes', state.wishes),
    wishBoard: state.wishBoard.filter(({ wishId }) => isWish(wishId)),
    wishCategories: { ...state.wishCategories, [slot]: [] },
    memories: left('memories', state.memories),
    savedMoments: left('savedMoments', state.savedMoments),
    sharedEvents: left('sharedEvents', state.sharedEvents),
    calendarPreferences: { ...state.calendarPreferences, [slot]: {} },
    favoriteActivities,
    savedDates: favoriteActivities.filter(({ kind }) => kind === 'date').map(({ id }) => id),
    ...(state.aliasWords && { aliasWords: state.aliasWords.filter(isLeft('aliasWords')) }),
    personalNuances,
    moods: { ...state.moods, [slot]: null },
    dateSurprises: state.dateSurprises.filter(({ notifiedAt }) => notifiedAt === undefined),
    togetherSince: isLeft('togetherSince')(state.togetherSince) ? state.togetherSince : '',
  };
}

/** The dates of which there is only one for two, and which this one of them had. */
export const datesOf = (slot: Person, brought: Brought): string[] => [
  ...brought[slot].sharedEvents,
  `pair-date:birthday:${slot}`,
];

/** Adds what somebody had planned for whoever would come: a stranger had the same dates, or was told of a secret one. */
export function withEarlierPlans(
  state: SharedState,
  { sharedEvents, dateSurprises }: Pick<SharedState, 'sharedEvents' | 'dateSurprises'>,
  covered: string[],
): SharedState {
  const known = new Set(state.sharedEvents.map(({ id }) => id));
  const dates = sharedEvents.filter(
    ({ id, profileKey }) => profileKey && covered.includes(id) && !known.has(id),
  );
  const waiting = dateSurprises.filter(({ notifiedAt }) => notifiedAt === undefined);
  const ids = new Set(waiting.map(({ id }) => id));
  return {
    ...state,
    sharedEvents: [...state.sharedEvents, ...dates],
    dateSurprises: [...state.dateSurprises.filter(({ id }) => !ids.has(id)), ...waiting],
  };
}

/** What somebody has said there, without what it says of the other one. */
export const wordsOf = ({ messages }: SharedState, slot: Person): ChatMessage[] =>
  messages.flatMap(({ replyTo: _quote, reactions: _reactions, ...message }) => {
    const { from, eventKind, systemEvent, activityStart, forwardedFrom, sharedNote, sharedWish } = message;
    const isMore = eventKind ?? systemEvent ?? activityStart ?? forwardedFrom ?? sharedNote ?? sharedWish;
    return from === slot && isMore === undefined ? message : [];
  });

type Rewards = Pick<SharedState, 'activityPoints' | 'pointHistory' | 'rewardCounts' | 'heart'>;

export const rewardsIn = ({ activityPoints, pointHistory, rewardCounts, heart }: SharedState): Rewards => ({
  activityPoints,
  // Copying looks into a field that isn't read yet.
  pointHistory: [...pointHistory],
  rewardCounts: { ...rewardCounts },
  heart,
});

const LONGEST_HISTORY = 160;

/**
 * With what somebody had earned alone: it was put away for a beginning of two.
 *
 * @param met what was done before, and has arrived later, was paid there as well
 */
export function withEarlierRewards(state: SharedState, earlier: Rewards, met = 0): SharedState {
  const between = state.pointHistory.filter(({ createdAt }) => createdAt >= met);
  const sum = (history: Rewards['pointHistory']) =>
    history.reduce((points, { amount }) => points + amount, 0);
  const twice = sum(state.pointHistory) - sum(between);
  return {
    ...state,
    activityPoints: state.activityPoints + earlier.activityPoints - twice,
    pointHistory: [...between, ...earlier.pointHistory].slice(0, LONGEST_HISTORY),
    rewardCounts: { ...earlier.rewardCounts, ...state.rewardCounts },
    heart: { ...state.heart, basis: state.heart.basis + earlier.heart.basis - twice },
  };
}
