import type { Person } from '@/domain/base/common';
import { withTimeZone } from '@/domain/base/localTime';
import { heldMessages, messagesNamed, moodsOf } from '@/domain/dialogue/messages';
import type { Membership } from '@/server/functions/accounts';
import { perspectiveOf } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { layout } from '@/server/functions/pairs/state/carryOver';
import { isHole } from '@/server/functions/pairs/state/longFields';
import { checkSize } from '@/server/functions/pairs/state/pairSize';
import { Missing } from '@/server/functions/pairs/state/reading';
import { nextRevision, raising } from '@/server/functions/pairs/state/revisions';
import { type SharedState, sharedOf, stateFor } from '@/server/functions/pairs/state/sharedState';
import { plan, reading, type StoredState, storing } from '@/server/functions/pairs/state/stateStore';
import type { Database, Services, Statement } from '@/server/functions/services';
import type { StoreAction } from '@/store/actions';
import { inOtherSlots } from '@/store/otherSlots';
import { reducer } from '@/store/reducer';
import { isFromBefore } from './newlyMet';
import { firstReadable, homeOf, type Place } from './pasts';
import { addressing } from './words';

/**
 * What each of two who have just met has of their own: see `newlyMet.ts`. A guest does everything at home as well, and the host in
 * a copy of what was there before the guest came.
 */

/** Of the one in whose pair they meet: what they have had there until now. */
export async function copyOwnState(database: Database, stateId: string, slot: Person): Promise<void> {
  const copy = [stateId, crypto.randomUUID()];
  // Its messages go by other names: an earlier layout has them described anew, should anybody ever need them.
  await database.query(
    `INSERT INTO pair_states (id, pair_id, ${slot}_id, dialogue_revision, dialogue_length, due_at, layout)
     SELECT $2, pair_id, ${slot}_id, dialogue_revision, dialogue_length, due_at, least(layout, $3)
     FROM pair_states WHERE id = $1`,
    [...copy, layout.current - 1],
  );
  await database.query(
    `INSERT INTO state_fields (state_id, field, part, content, written, summary, files)
     SELECT $2, field, part, content, written, summary, files FROM state_fields WHERE state_id = $1`,
    copy,
  );
  await database.query(
    `INSERT INTO messages (state_id, position, content, written, touched, seen_by_me, seen_by_partner, said_to)
     SELECT $2, position, content, written, touched, seen_by_me, seen_by_partner, said_to FROM messages
     WHERE state_id = $1 AND content <> ''`,
    copy,
  );
}

/** Of the one in whose pair they have met, that copy. The other one has come from there. */
export async function ownState(
  database: Database,
  userId: string,
  { pairId, stateId, slot }: Pick<Membership, 'pairId' | 'stateId' | 'slot'>,
): Promise<Place | undefined> {
  const [copy] = await database.query<{ id: string }>(
    'SELECT id FROM pair_states WHERE pair_id = $1 AND id <> $2 AND $3 IN (me_id, partner_id)',
    [pairId, stateId, userId],
  );
  if (!copy) return homeOf(database, userId);
  return firstReadable(database, [{ pairId, slot, stateId: copy.id }]);
}

/**
 * Does it there as well. What is answered has to be written together with the action.
 *
 * @param action with what the server has added to it, such as the words that it quotes
 */
export async function doneAlone(
  services: Services,
  turn: PairTurn,
  action: StoreAction,
  revision: number,
): Promise<Statement[]> {
  const { account, membership } = turn;
  const { doneBy, partner } = membership;
  if (doneBy === null || !partner) return [];
  const isNews = !isFromBefore(membership, action, services.now());
  // Nobody is asked out by somebody who has gone.
  if (action.type === 'DATE_SURPRISE_CREATE' && isNews) return [];
  const own = await ownState(services.database, account.id, membership);
  if (!own) return [];
  const isFromHome = own.pairId !== membership.pairId;
  const to = isFromHome ? nextRevision(own.stored.revision, services.now()) : revision;
  const planned = await reading(services.database, own.stored, () => {
    try {
      const state = withTimeZone(account.profile.timezone, () => reducedAlone(services, turn, own, action));
      const next = plan(own.stored, state, to);
      // Or it would grow with each new partner, and whoever wants to leave them has to read it.
      checkSize(own.slot, own.stored, next);
      return next;
    } catch (error) {
      if (error instanceof Missing) throw error;
      // Only logged: it has been done between the two, and would fail again with every try.
      services.log(`Somebody who has just met another one could do something only there: ${error}`);
      return plan(own.stored, own.stored.state, to);
    }
  });
  return [
    ...(isFromHome ? [raising(own.pairId, { from: own.stored.revision, to })] : []),
    ...storing(own.stored, planned),
    ...(isNews ? [addressing(own.stored, partner.id)] : []),
  ];
}

function reducedAlone(
  services: Services,
  { account, membership, stored: { state: common } }: PairTurn,
  { slot, stored: { state: own } }: Place,
  action: StoreAction,
): SharedState {
  const isTurned = slot !== membership.slot;
  const done = isTurned ? aboutOwnMessage(own, common, slot, inOtherSlots(action)) : action;
  if (isAboutOthers(own, common, slot, action, done)) return own;
  const asked = withQuestion(own, common, action, (value) => (isTurned ? inOtherSlots(value) : value));
  const there = perspectiveOf(services, { account, membership: { ...membership, slot } });
  return sharedOf(asked, reducer(stateFor(asked, there), done));
}

/** The ids of moods and invitations are made of whose they are, so in another slot the same one goes by another id. */
function aboutOwnMessage(
  own: SharedState,
  common: SharedState,
  slot: Person,
  action: StoreAction,
): StoreAction {
  // What has not been read by now has had nothing to do with the action.
  const meant = heldMessages(common.messages).find(({ id }) => 'id' in action && id === action.id);
  if (!meant?.systemEvent) return action;
  const { createdAt, systemEvent } = meant;
  const same = messagesNamed(own.messages, meant.id, moodsOf(slot)).find(
    (each) => each.createdAt === createdAt && each.systemEvent?.kind === systemEvent.kind,
  );
  return same ? ({ ...action, id: same.id } as StoreAction) : action;
}

/** What somebody answers may have been asked by the other one, and the answer is nothing without it. */
function withQuestion(
  own: SharedState,
  { scenarioSessions, dailyTasks }: SharedState,
  action: StoreAction,
  inOwnSlot: <Value>(value: Value) => Value,
): SharedState {
  // What has not been read by now has had nothing to do with the action.
  if (action.type === 'SCENARIO_ANSWER' && !isHole(scenarioSessions)) {
    const isAsked = ({ id }: { id: string }) => id === action.id;
    if (own.scenarioSessions.some(isAsked)) return own;
    return {
      ...own,
      scenarioSessions: [...own.scenarioSessions, ...inOwnSlot(scenarioSessions.filter(isAsked))],
    };
  }
  const task = action.type === 'TASK_COMPLETE' && !isHole(dailyTasks) && dailyTasks[action.day];
  return task ? { ...own, dailyTasks: { [task.day]: inOwnSlot(task), ...own.dailyTasks } } : own;
}

/**
 * Whoever saves what the other one has brought would make a copy of it, and their common dates are nobody's own.
 *
 * @param done the action as it is in the own state, with that slot
 */
function isAboutOthers(
  own: SharedState,
  common: SharedState,
  slot: Person,
  action: StoreAction,
  done: StoreAction,
): boolean {
  const deleted = done.type === 'EVENT_DELETE' && own.sharedEvents.find((event) => event.id === done.id);
  const { profileKey } = (done.type === 'EVENT_SAVE' ? done.event : deleted) || {};
  if (profileKey) return profileKey !== `birthday:${slot}`;
  const [list, id] = savedBy(action);
  const [, ownId] = savedBy(done);
  const isIn = (state: SharedState, wanted?: string) =>
    list && state[list].some((each) => each.id === wanted);
  return Boolean(list && !isHole(common[list]) && isIn(common, id) && !isIn(own, ownId));
}

function savedBy(action: StoreAction): [list?: 'notes' | 'wishes' | 'sharedEvents', id?: string] {
  if (action.type === 'NOTE_SAVE') return ['notes', action.note.id];
  if (action.type === 'WISH_SAVE') return ['wishes', action.wish.id];
  return action.type === 'EVENT_SAVE' ? ['sharedEvents', action.event.id] : [];
}

/** The pair goes on with another of its states, and the one until now goes. */
export async function takeState(
  database: Database,
  pairId: string,
  { id, revision }: StoredState,
): Promise<void> {
  await database.query('UPDATE pairs SET state_id = $2 WHERE id = $1', [pairId, id]);
  // Phones know the messages as they have become meanwhile.
  await database.query('UPDATE pair_states SET dialogue_revision = $2 WHERE id = $1', [id, revision]);
  await database.query('UPDATE messages SET written = $2, touched = $2 WHERE state_id = $1', [id, revision]);
  await database.query('DELETE FROM pair_states WHERE pair_id = $1 AND id <> $2', [pairId, id]);
}
