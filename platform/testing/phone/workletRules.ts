import { isValidElement } from 'react';

/** What the worklet compiler hands to the other thread: the text of a function, and all that it names. */
export type Worklet = { code: string; closure: Record<string, unknown> };

/** Worklets on a phone, but plain functions in a test. */
const unmarked = new Set(['scheduleOnRN', 'runOnJS', 'cancelAnimation']);
const wayBack = /\b(scheduleOnRN|runOnJS)\($/;
const nameWithPath = /(?<![\w$.])[A-Za-z_$][\w$]*(?:\??\.[A-Za-z_$][\w$]*)*/g;

/** Why a phone would not run this worklet. */
export function workletFaults({ code, closure }: Worklet): string[] {
  const body = code.replace(/const\s*\{[^}]*\}\s*=\s*this\.__closure;/, '').replace(/(["']).*?\1/g, "''");
  const faults = new Set<string>();

  for (const { 0: path, index } of body.matchAll(nameWithPath)) {
    if (unmarked.has(path) || !isPlainFunction(valueAt(closure, path))) continue;
    const [before, after] = [body.slice(0, index), body.slice(index + path.length)];
    if (/^(\?\.)?\(/.test(after)) {
      faults.add(
        `calls \`${path}\`, which is no worklet: mark it with 'worklet', or go back by scheduleOnRN`,
      );
    } else if (/(?<!\bif)[(,:]$/.test(before) && /^[,)}]/.test(after) && !wayBack.test(before)) {
      faults.add(`hands on \`${path}\`, which is no worklet: mark it with 'worklet'`);
    }
  }
  if (/\b(scheduleOnRN|runOnJS)\(function\b/.test(body)) {
    faults.add('goes back with a function that it has made itself: define that outside the worklet');
  }
  for (const [name, value] of Object.entries(closure)) {
    const living = livingPart(value, name, new Set());
    if (living) faults.add(`takes a frozen copy of ${living}: name only numbers and shared values`);
  }
  return [...faults];
}

const isPlainFunction = (value: unknown) => typeof value === 'function' && !('__workletHash' in value);

/** What is copied field by field. A shared value is not: both threads have the same one. */
function isCopied(value: unknown): value is object {
  return typeof value === 'object' && value !== null && !isShared(value);
}

/** Known by its fields, since the shared values of the keyboard's mock carry no mark. */
const isShared = (value: object) => 'value' in value && 'get' in value && 'set' in value;

/** Reads a field without calling a getter. */
const fieldOf = (value: object, key: string): unknown => Object.getOwnPropertyDescriptor(value, key)?.value;

function valueAt(closure: object, path: string): unknown {
  return path
    .split(/\??\./)
    .reduce((value: unknown, key) => (isCopied(value) ? fieldOf(value, key) : undefined), closure);
}

/**
 * Names the first element or ref inside the value. React goes on using those, and a copy for the
 * other thread freezes them.
 */
function livingPart(value: unknown, path: string, seen: Set<object>): string | undefined {
  if (!isCopied(value) || seen.has(value)) return undefined;
  seen.add(value);
  if (isValidElement(value)) return `the element \`${path}\``;
  const keys = Object.keys(value);
  if (keys.length === 1 && keys[0] === 'current') return `the ref \`${path}\``;
  for (const key of keys) {
    const living = livingPart(fieldOf(value, key), `${path}.${key}`, seen);
    if (living) return living;
  }
  return undefined;
}
