import { LONGEST_TEXT } from '@/domain/base/common';
import { isFiniteNumber, isFlag, isRecord, isText, isUuid } from '@/domain/base/shapes';
import { withoutEndlessWords, withoutPiles } from '@/domain/language/piles';
import { linkURL } from '@/domain/links/linkPreview';
import { uploadedPath } from '@/server/functions/mediaReferences';
import { Refusal } from '@/server/functions/refusal';
import type { RefusalCode } from '@/store/functionContract';

/** Reads a value that has come from outside, or refuses the request. */
export type Shape<Value> = {
  (value: unknown): Value;
  /** Never set. It makes the type invariant: the compiler also refuses a shape that takes less than its type. */
  takes?: (value: Value) => void;
};

type FieldOf<Value> = Value extends unknown ? keyof Value : never;
type ValueOf<Value, Field> = Value extends unknown
  ? Field extends keyof Value
    ? Value[Field]
    : undefined
  : never;

/** A shape for every field, optional ones included. For a union: for the fields of all its members. */
export type Shapes<Value> = { [Field in FieldOf<Value>]: Shape<ValueOf<Value, Field>> };

export const kind =
  <Value>(fits: (value: unknown) => boolean, otherwise: RefusalCode = 'INVALID_REQUEST'): Shape<Value> =>
  (value) => {
    if (!fits(value)) throw new Refusal(otherwise);
    return value as Value;
  };

export function atMost<Value extends { length: number }>(most: number, value: Value): Value {
  if (value.length > most) throw new Refusal('TOO_LARGE', 413);
  return value;
}

// --- Texts, numbers and other single values

const anyText = kind<string>(isText);
/**
 * Takes out of a text what could make a browser stand still: endless words and piles of accents. The result is never
 * longer than the text.
 */
export const drawable = (written: string): string => withoutEndlessWords(withoutPiles(written));
/** Bounded only by the size of the whole action. */
export const longText: Shape<string> = (value) => drawable(anyText(value));
/** What a person types or pastes. */
export const text: Shape<string> = (value) => atMost(LONGEST_TEXT, longText(value));
/** What cards, lists and notices show of an entry. The longest are captions, with 3,000 characters. */
export const title: Shape<string> = (value) => atMost(4000, longText(value));
/** Ids, keys, days and the like, which the application makes. */
export const key: Shape<string> = (value) => atMost(4000, longText(value));

const isUploaded = (value: unknown) => isText(value) && uploadedPath(value) !== undefined;
/** The reference of an uploaded file. Any other address is refused, since a tap of the partner would open it. */
export const uploaded = kind<string>(isUploaded, 'INVALID_MEDIA');
/** The picture of a linked page: an uploaded file, or any address on the web. */
export const picture = kind<string>(
  (value) => isUploaded(value) || (isText(value) && linkURL(atMost(LONGEST_TEXT, value)) !== undefined),
  'INVALID_MEDIA',
);

/** The id of a person. */
export const uuid = kind<string>(isUuid);
export const flag = kind<boolean>(isFlag);
export const number = kind<number>(isFiniteNumber);

/** Later than any day that can be picked, and well within what a `Date` and the database hold. */
export const LAST_TIME = Date.UTC(10_001, 0);
export const time = kind<number>(
  (value) => Number.isInteger(value) && Math.abs(value as number) <= LAST_TIME,
);

/**
 * One of these values. A text that isn't among them may come from a newer phone. By `INVALID_OPERATION` that phone
 * knows that it has to send it again later, when this server may have been updated.
 */
export const oneOf =
  <const Values extends unknown[]>(...values: Values): Shape<Values[number]> =>
  (value) => {
    if (values.includes(value)) return value;
    throw new Refusal(isText(value) ? 'INVALID_OPERATION' : 'INVALID_REQUEST');
  };

/** For a field that phones never send: any value is refused. */
export const absent = <Value>() => kind<Value>((value) => value === undefined);

// --- Optional values, lists and records

export const optional =
  <Value>(shape: Shape<Value>): Shape<Value | undefined> =>
  (value) =>
    value === undefined ? undefined : shape(value);

const anyList = kind<unknown[]>(Array.isArray);
const anyRecord = kind<Record<string, unknown>>(isRecord);

export const listOf =
  <Item>(item: Shape<Item>, most = 1000): Shape<Item[]> =>
  (value) =>
    atMost(most, anyList(value)).map((each) => item(each));

export const byKey =
  <Item>(item: Shape<Item>, most = 1000): Shape<Record<string, Item>> =>
  (value) =>
    Object.fromEntries(
      atMost(most, Object.entries(anyRecord(value))).map(([name, each]) => [key(name), item(each)]),
    );

/**
 * Fields keep their order, since records are compared as JSON. Unknown ones, as a newer phone may send them, are left
 * out unless `others` says otherwise.
 */
export function record<Value>(
  shapes: Shapes<Value>,
  others: 'dropped' | 'refused' = 'dropped',
): Shape<Value> {
  const known = new Map(Object.entries(shapes as Record<string, (value: unknown) => unknown>));
  return (value) => {
    const given = anyRecord(value);
    for (const [name, shape] of known) if (!Object.hasOwn(given, name)) shape(undefined);
    const fields = Object.entries(given).flatMap(([name, each]) => {
      const shape = known.get(name);
      if (!shape && others === 'refused') throw new Refusal('INVALID_REQUEST');
      return shape ? [[name, shape(each)]] : [];
    });
    return Object.fromEntries(fields);
  };
}
