import type { Person } from './common';

/**
 * Runtime type checks: what a value of unknown origin must look like, told field by field:
 * `const isMove = fields<Move>({ id: isText, round: whole(0) })`.
 */
export type Check<Value = never> = {
  (value: unknown): boolean;
  /**
   * Never set: it only lets the compiler refuse a check that doesn't allow all values of its field, such as
   * `oneOf('a')` for a field of the type `'a' | 'b'`.
   */
  takes?: (value: Value) => void;
};

type Guard<Value> = Pick<Check<Value>, 'takes'> & ((value: unknown) => value is Value);

export type Checks<Value extends object> = { [Name in keyof Value]?: Check<Exclude<Value[Name], undefined>> };

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Lets the caller read fields of any value: one that is no record has none. */
export const fieldsOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {});

export const isText = (value: unknown): value is string => typeof value === 'string';
export const isId = (value: unknown): value is string => isText(value) && value !== '';
export const isUuid = (value: unknown): value is string =>
  isText(value) && /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(value);
/** More than white space. */
export const isWritten = (value: unknown): value is string => isText(value) && value.trim() !== '';
export const isFlag = (value: unknown): value is boolean => typeof value === 'boolean';
export const isFiniteNumber = (value: unknown): value is number => Number.isFinite(value);
export const isPerson = (value: unknown): value is Person => value === 'me' || value === 'partner';

export const oneOf =
  <const Value>(...values: readonly Value[]): Check<Value> =>
  (value) =>
    (values as readonly unknown[]).includes(value);

export const whole =
  (least: number, most = Number.POSITIVE_INFINITY): Check<number> =>
  (value) =>
    Number.isInteger(value) && Number(value) >= least && Number(value) <= most;

export const optional =
  <Value>(check: Check<Value>): Check<Value | undefined> =>
  (value) =>
    value === undefined || check(value);

export const listOf =
  <Value>(check: Check<Value>, least = 0, most = Number.POSITIVE_INFINITY): Check<readonly Value[]> =>
  (value) =>
    Array.isArray(value) && value.length >= least && value.length <= most && value.every(check);

export const fields =
  <Value extends object>(checks: Checks<Value>): Guard<Value> =>
  (value): value is Value =>
    isRecord(value) &&
    Object.entries(checks as Record<string, Check>).every(([name, check]) => check(value[name]));
