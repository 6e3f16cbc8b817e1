import { inOneGo } from '@/domain/base/copies';
import { sameContent } from '@/domain/base/sameContent';
import { moodDayStamp } from '@/domain/moods/moodRules';
import { otherPerson } from '@/domain/pair/persons';
import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from './actions';
import { favoriteKey } from './favourites';
import { hydrate } from './hydrate';
import { reducer } from './reducer';
import { reducer as rootReducer } from './rootReducer';
import { drawFrom, mangled } from './testing/chances';
import { livedInState } from './testing/livedInState';
import { pairState } from './testing/pairState';
import { actionKinds, possibleAction } from './testing/possibleActions';

/**
 * A fuzz test. Actions and stored states come from phones, from older versions and, in the end, from anybody. Whatever
 * they hold, the pair's state has to stay sound. Each fault names the seed that leads to it.
 */

const begin = new Date(2026, 4, 10, 12).getTime();
beforeAll(() => {
  jest.useFakeTimers({ now: begin });
});
afterAll(() => {
  jest.useRealTimers();
});

const empty = hydrate(pairState(), { schemaVersion: 13 });
const copyOf = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value));

/** What tells the entries of a list apart. */
function identity(entry: unknown): unknown {
  if (typeof entry !== 'object' || !entry) return entry;
  const { id, wishId, proposalId, person } = entry as Record<string, unknown>;
  return proposalId ? `${proposalId} ${person}` : (wishId ?? id);
}

/** Lists for which `identity` doesn't hold: they have keys of another kind, or are kept as stored, whatever they hold. */
const others = [
  ...['favoriteActivities', 'checkins', 'pairCheckins', 'moodPrompts', 'userPosts'],
  ...['likedStories', 'savedStories'],
];

/** What the entries of each list are told apart by. */
function entriesOf(state: PairState): Map<string, unknown[]> {
  const lists = Object.entries(state).flatMap(([name, value]): [string, unknown[]][] =>
    Array.isArray(value) && !others.includes(name) ? [[name, value.map(identity)]] : [],
  );
  lists.push(['favoriteActivities', state.favoriteActivities.map(favoriteKey)]);
  for (const person of ['me', 'partner'] as const) {
    lists.push([`completedBy ${person}`, state.completedBy[person]]);
    lists.push([`recentReactionEmojis ${person}`, state.recentReactionEmojis[person]]);
    lists.push([`activitySpark ${person}`, state.activitySpark.recent[person].map(({ key }) => key)]);
  }
  return new Map(lists);
}

const limits = new Map([
  ['pointHistory', 160],
  ['moodFeedback', 160],
  ['aliasWords', 100],
  ['recentReactionEmojis me', 30],
  ['activitySpark me', 1024],
]);

function faultsOf(state: PairState): string[] {
  const faults = [...entriesOf(state)].flatMap(([name, entries]) => {
    if (new Set(entries).size < entries.length) return `${name} has an entry twice`;
    return entries.length > (limits.get(name) ?? Number.POSITIVE_INFINITY) ? `${name} is too long` : [];
  });
  const { activityPoints } = state;
  return Number.isInteger(activityPoints) && activityPoints >= 0 ? faults : [...faults, 'the balance'];
}

test.each([null, undefined, 5, 'MESSAGE', [], {}, { type: null }, { type: 'constructor' }])(
  '%j is no action',
  (action) => {
    for (const reduce of [reducer, rootReducer]) expect(reduce(empty, action as StoreAction)).toBe(empty);
  },
);

/** What the application accepted has to survive being stored. */
function faultsWhenStored(state: PairState): string[] {
  const restored = entriesOf(hydrate(empty, copyOf(state)));
  return [...entriesOf(state)].flatMap(([name, entries]) => {
    const left = new Set(restored.get(name));
    return entries.every((entry) => left.has(entry)) ? [] : `${name} loses an entry`;
  });
}

const differences = (a: PairState, b: PairState) =>
  (Object.keys(a) as (keyof PairState)[]).filter((field) => !sameContent(a[field], b[field]));

/** Whatever was stored is restored to a sound state, which then stays as it is. */
function faultsWhenRestored(stored: unknown): string[] {
  const restored = copyOf(hydrate(empty, stored));
  const changed = differences(restored, hydrate(empty, restored));
  return [...faultsOf(restored), ...changed.map((field) => `${field} is restored to something else`)];
}

type Done = { at: number; action: StoreAction };

/** Replaying a queue in one go has to give the same state as its actions gave one by one. */
function faultsWhenReplayed(from: PairState, done: Done[], reached: PairState): string[] {
  const replayed = inOneGo(() =>
    done.reduce((state, { at, action }) => {
      jest.setSystemTime(at);
      return reducer(state, action);
    }, from),
  );
  return differences(reached, replayed).map((field) => `${field} is another one when replayed`);
}

/** Ids of records, and of messages that the application itself is going to write. */
const takenIds = (state: PairState): unknown[] => [
  ...Object.values(state).flatMap((list) => (Array.isArray(list) ? list.map(identity) : [])),
  ...['me', 'partner'].map((person) => `mood-request:${person}:${moodDayStamp()}`),
];

const PAIRS = 30;
const STEPS = 150;
const STEPS_TO_CHECK = 15;

/** Some days of a pair, up to the first fault. */
function live(seed: string, begun: PairState): { changed: Map<string, number>; fault?: object } {
  const draw = drawFrom(seed);
  jest.setSystemTime(begin);
  let state = begun;
  let kind = draw.one(actionKinds) ?? [];
  /** How often actions of each type have changed something. */
  const changed = new Map<string, number>();
  const times = (type: string) => changed.get(type) ?? 0;
  const earlier = new Map<PairState, string>();
  const latest: string[] = [];
  let replayable = { from: begun, done: [] as Done[] };
  const act = (action: StoreAction) => {
    replayable.done.push({ at: Date.now(), action });
    state = reducer(state, action);
  };

  for (let step = 1; step <= STEPS; step += 1) {
    jest.advanceTimersByTime(draw.whole(draw.chance(0.02) ? 3 * 86_400_000 : 600_000));
    if (draw.chance(0.04)) kind = draw.one(actionKinds) ?? [];
    if (draw.chance(0.4)) act({ type: 'PERSON', person: otherPerson(state.activePerson) });

    // Half the time the types that have changed something least often come first, or most would hardly get a turn.
    const rarestFirst = [...kind].sort((a, b) => times(a) - times(b));
    const types = draw.chance(0.5) ? rarestFirst : kind.map(() => draw.one(kind) ?? 'TIER');
    const chances = { state, draw, now: Date.now() };
    const sound = firstOf(types, (type) => possibleAction(type, chances));
    if (!sound) continue;

    const { type, ...whole } = sound;
    const { value: fields, damage } = draw.chance(0.4)
      ? mangled(whole, draw, 2, takenIds(state))
      : { value: whole, damage: [] };
    latest.push([type, ...damage].join(' · '));
    const before = state;
    act({ ...fields, type } as StoreAction);
    if (state !== before && damage.length === 0) {
      const moves = sound.type === 'LOCAL_GAME_ACTIONS' ? sound.actions : [];
      for (const done of [sound, ...moves]) changed.set(done.type, times(done.type) + 1);
    }

    const faults = faultsOf(state);
    if (step % STEPS_TO_CHECK === 0) {
      earlier.set(state, JSON.stringify(state));
      const { value: stored, damage } = mangled(state, draw, 6);
      latest.push(['stored', ...damage].join(' · '));
      faults.push(...faultsWhenStored(state), ...faultsWhenRestored(stored));
      faults.push(...faultsWhenReplayed(replayable.from, replayable.done, state));
      replayable = { from: state, done: [] };
    }
    if (faults.length > 0) {
      return { changed, fault: { seed, step, faults, latest: latest.slice(-STEPS_TO_CHECK - 1) } };
    }
  }
  const kept = [...earlier].every(([before, stored]) => JSON.stringify(before) === stored);
  return { changed, fault: kept ? undefined : { seed, faults: ['a state was changed in place'] } };
}

function firstOf<Item, Made>(
  items: readonly Item[],
  make: (item: Item) => Made | undefined,
): Made | undefined {
  for (const item of items) {
    const made = make(item);
    if (made) return made;
  }
  return undefined;
}

test('the state stays sound whatever is sent or stored', () => {
  const older = hydrate(empty, copyOf(livedInState(begin)));
  const waiting = new Set<string>(actionKinds.flat());
  const faults: object[] = [];
  // More than `PAIRS` only while some type of action has never changed anything yet.
  for (let pair = 0; pair < PAIRS || (waiting.size > 0 && pair < 5 * PAIRS); pair += 1) {
    const { changed, fault } = live(`pair ${pair}`, pair % 4 ? empty : older);
    for (const type of changed.keys()) waiting.delete(type);
    if (fault) faults.push(fault);
  }
  expect(faults).toEqual([]);
  expect([...waiting]).toEqual([]);
});
