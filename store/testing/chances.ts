import type { PairState } from '@/domain/records/pairState';
import type { ActionOf, StoreAction } from '@/store/actions';
import { seededRandom } from '@/store/games/seededRandom';

/** Seeded random choices, so that a run which has found a fault can be repeated. */
export type Draw = {
  chance(share: number): boolean;
  one<Item>(items: readonly Item[]): Item | undefined;
  /** Below `limit`. */
  whole(limit: number): number;
  /** Another one every time. */
  id(): string;
};

export function drawFrom(seed: string): Draw {
  const random = seededRandom(seed);
  const whole = (limit: number) => Math.floor(random() * limit);
  let ids = 0;
  return {
    chance: (share) => random() < share,
    one: (items) => items[whole(items.length)],
    whole,
    id: () => {
      ids += 1;
      return `${seed}:${ids}`;
    },
  };
}

// --- Actions as they fit a state

export type Chances = { state: PairState; draw: Draw; now: number };

type Fields<Action> = Action extends unknown ? Omit<Action, 'type' | 'now'> : never;
type Nothing = undefined | null | false | '';

/** Makes the fields of an action. Nothing when the pair has nothing at hand that it could change. */
export type Makers<Type extends StoreAction['type']> = {
  [Each in Type]: (chances: Chances) => Fields<ActionOf<Each>> | Nothing;
};

/** Makes an action only now and then. For those that end something, so that it isn't over at once. */
export const seldom =
  <Made>(make: (chances: Chances) => Made) =>
  (chances: Chances): Made | false =>
    chances.draw.chance(0.1) && make(chances);

export const idAmong =
  (list: (state: PairState) => readonly { id: string }[]) =>
  ({ state, draw }: Chances): { id: string } | undefined => {
    const found = draw.one(list(state));
    return found && { id: found.id };
  };

export function makeAction<Type extends StoreAction['type']>(
  makers: Makers<Type>,
  type: Type,
  chances: Chances,
): StoreAction | undefined {
  const fields = makers[type](chances);
  return fields ? ({ ...fields, type, now: chances.now } as unknown as StoreAction) : undefined;
}

// --- Damage

/** 1e999 is how infinity gets through JSON. */
const junk: readonly unknown[] = JSON.parse(`[
  null, 0, -1, 0.5, 1e308, 1e999, true, false, "", " ", "\\ud83d", "constructor", "__proto__",
  "me", "system", "2026-02-30", [], {}, [null], [[]], {"me": 5}, {"id": "a"}
]`);

const isFilled = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && Object.keys(value).length > 0;

/**
 * A copy with up to `most` places broken, and what was done to it.
 *
 * @param wrong what would do harm in this very state, such as ids that are taken
 */
export function mangled<Whole extends object>(
  whole: Whole,
  draw: Draw,
  most: number,
  wrong: readonly unknown[] = [],
): { value: Whole; damage: string[] } {
  const value = JSON.parse(JSON.stringify(whole));
  const damage: string[] = [];
  for (let left = 1 + draw.whole(most); left > 0; left -= 1) {
    let node: Record<string, unknown> = value;
    let key = draw.one(Object.keys(node)) ?? '';
    let path = key;
    for (let next = node[key]; isFilled(next) && draw.chance(0.75); next = node[key]) {
      node = next;
      key = draw.one(Object.keys(node)) ?? '';
      path += `.${key}`;
    }
    const other = value[draw.one(Object.keys(value)) ?? ''];
    const asWrong = wrong.length > 0 && draw.chance(key === 'id' ? 0.7 : 0.3);
    const choice = asWrong ? wrong : draw.chance(0.3) ? [other] : junk;
    if (Array.isArray(node) && draw.chance(0.2)) node.push(node[Number(key)]);
    else node[key] = structuredClone(draw.one(choice));
    damage.push(`${path} = ${JSON.stringify(node[key])?.slice(0, 40)}`);
  }
  return { value, damage };
}
