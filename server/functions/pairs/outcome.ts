import { withTimeZone } from '@/domain/base/localTime';
import { persons } from '@/domain/pair/persons';
import { referencesIn } from '@/server/functions/mediaReferences';
import type { Services } from '@/server/functions/services';
import { messagePreview } from '@/store/dialogue/messageTexts';
import { showMessages } from '@/store/dialogue/visibleMessages';
import { perspectiveOf } from './changePair';
import type { PairTurn } from './pairTurn';
import { changedFields } from './state/fieldRows';
import { type SharedState, stateFor } from './state/sharedState';
import { viewerState } from './state/viewerState';

/**
 * Works out what both partners would see after an action, before the new state is stored. If this throws, every later
 * read of the state would fail as well. Returns the files that the state shows now and didn't before.
 */
export function tryOutcome(services: Services, turn: PairTurn, state: SharedState): string[] {
  const { state: before, dialogue, projections, revision } = turn.stored;
  const fields = changedFields(before, state).filter((field) => field !== 'chatRead');
  if (fields.length === 0) return [];
  const { added = [], removed = [] } = fields.includes('messages')
    ? dialogue.changeTo(state.messages, revision)
    : {};
  const old = new Set(removed.map(({ message }) => message));
  const messages = added.flatMap(({ message }) => (old.has(message) ? [] : message));

  withTimeZone(turn.account.profile.timezone, () => {
    for (const slot of persons) {
      const seen = stateFor({ ...state, messages }, { ...perspectiveOf(services, turn), slot });
      viewerState(seen, projections[slot], { now: services.now(), watched: [] });
      for (const message of showMessages(seen, () => true)) messagePreview(message);
    }
  });

  const shown = (whole: SharedState, other: SharedState) =>
    fields.flatMap((field) =>
      field === 'messages' ? [] : referencesIn(recordsBeside(whole[field], other[field])),
    );
  const known = new Set([...shown(before, state), ...referencesIn([...old])]);
  return [...shown(state, before), ...referencesIn(messages)].filter((reference) => !known.has(reference));
}

/** The records of the list or map `section` that `other` lacks, so that only these have to be searched for files. */
function recordsBeside(section: unknown, other: unknown): unknown {
  if (typeof section !== 'object' || section === null) return section;
  if (Array.isArray(section)) return entriesBeside(section, Array.isArray(other) ? other : []);
  const records = section as Record<string, unknown>;
  const beside = Object.keys(records).filter((name) => records[name] !== Object(other)[name]);
  return Object.fromEntries(beside.map((name) => [name, records[name]]));
}

function entriesBeside(list: unknown[], other: unknown[]): unknown[] {
  let start = 0;
  while (start < list.length && list[start] === other[start]) start += 1;
  let end = list.length;
  const shift = other.length - end;
  while (end > start && end + shift > start && list[end - 1] === other[end + shift - 1]) end -= 1;
  const same = new Set(other.slice(start, end + shift));
  return list.slice(start, end).filter((record) => !same.has(record));
}
