import { Refusal } from '@/server/functions/refusal';

/**
 * How many levels of lists and objects a text may have: more than twice as many as phones ever send. With thousands,
 * functions that walk through the value would run out of stack.
 */
const DEEPEST = 32;
/** Millions of tiny values take seconds to parse, and nobody else is answered meanwhile. */
const MOST_VALUES = 200_000;

/** Parses a text from outside, after checking that it is safe to parse, to walk through and to write back. */
export function readJson(text: string, mostValues = MOST_VALUES): unknown {
  let depth = 0;
  let values = 0;
  let inText = false;
  for (let place = 0; place < text.length; place += 1) {
    const sign = text[place];
    if (sign === '"') inText = !inText;
    else if (inText) place += sign === '\\' ? 1 : 0;
    else if (sign === ']' || sign === '}') depth -= 1;
    else if (sign === '[' || sign === '{' || sign === ',') {
      values += 1;
      if (sign !== ',') depth += 1;
      if (depth > DEEPEST) throw new Refusal('INVALID_REQUEST');
      if (values > mostValues) throw new Refusal('TOO_LARGE', 413);
    }
  }
  try {
    return JSON.parse(text);
  } catch {
    throw new Refusal('INVALID_REQUEST');
  }
}
