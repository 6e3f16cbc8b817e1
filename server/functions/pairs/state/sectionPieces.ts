import { type ChangePart, type SectionChange, withValueAt } from '@/domain/base/sectionChange';
import { longestListOf } from './longestList';
import { hashOf } from './tags';

// Delta sync: of a long list or map, a phone gets only what has changed. Each list comes with a tag, which the phone
// sends back with its next request, like an ETag. The tag has a hash for each piece of the list, which is some entries
// in a row. The server looks for these pieces in the present list, and sends only the other entries.
//
// A game of cards changes with every move, but its long deck doesn't. So the tag of a list also has a hash for the
// longest list in its last long record. While that list is the same, the record is sent without it.

export type Entries = {
  /** The keys of a map; none for a list. */
  keys?: string[];
  values: unknown[];
  /** For each value its JSON if that is short, and otherwise a hash of it. */
  marks: (string | number)[];
  /** The index of the last long record in a list, such as a game of cards. It may be sent without its deck. */
  lastLong?: number;
};

type Piece = { start: number; length: number };

/**
 * How many entries the pieces of a list have, from each end towards the middle. Nearly all changes happen at one of the
 * ends, so the pieces are small there.
 */
const FROM_THE_ENDS = [1, 3, 12, 48];
/** Into how many pieces the entries between the two ends are divided, at most. */
const IN_THE_MIDDLE = 6;
const HASH = 10;
const TAG = /(\d{1,7})~([\w-]+)(?:~(\d{1,7})~([\w-]+))?$/;

/**
 * When a list drops its oldest entries, all others move up. So pieces of up to `SMALL` entries are also looked for at
 * the 16 places before and after their former one.
 */
const SMALL = 3;
const NEARBY = Array.from({ length: 33 }, (_, step) => step - 16);

function piecesOf(count: number): Piece[] {
  const ends: number[] = [];
  let rest = count;
  for (const length of FROM_THE_ENDS) {
    if (rest <= 2 * length) break;
    ends.push(length);
    rest -= 2 * length;
  }
  const middle: number[] = [];
  const longest = Math.max(Math.ceil(rest / IN_THE_MIDDLE), ends.at(-1) ?? 1);
  for (; rest > 0; rest -= longest) middle.push(Math.min(rest, longest));

  let end = 0;
  return [...ends, ...middle, ...[...ends].reverse()].map((length) => {
    end += length;
    return { start: end - length, length };
  });
}

/**
 * The hash of `length` entries of the server's list, from `place` on. If the phone has sent the same hash for this
 * piece, it holds these entries already. In its own list they begin at `start`, which is hashed as well.
 */
function hashAt({ keys, marks }: Entries, place: number, { start, length }: Piece): string {
  const end = place + length;
  return hashOf(JSON.stringify([start, keys?.slice(place, end), marks.slice(place, end)])).slice(0, HASH);
}

export function piecesTag(entries: Entries): string {
  const { values, lastLong } = entries;
  const count = values.length;
  const hashes = piecesOf(count).map((piece) => hashAt(entries, piece.start, piece));
  const list = lastLong !== undefined && longestListOf(values[lastLong]);
  return [count, hashes.join(''), ...(list ? [lastLong, list.hash] : [])].join('~');
}

/**
 * The change that makes these entries out of the version with the tag `from`. Nothing if the phone can't keep any of
 * that version, and has to get all entries.
 */
export function changeSince(from: unknown, entries: Entries): SectionChange | undefined {
  if (typeof from !== 'string') return undefined;
  const [, held, hashes, listPlace, listHash] = TAG.exec(from.slice(-250)) ?? [];
  if (!hashes) return undefined;
  const { keys, values, lastLong } = entries;
  const parts: ChangePart[] = [];
  let done = 0;
  const sendUpTo = (end: number) => {
    for (const [step, value] of values.slice(done, end).entries()) {
      const list = listHash && done + step === lastLong && longestListOf(value);
      const last = parts.at(-1);
      const entry = keys ? [keys[done + step], value] : value;
      if (list && list.hash === listHash) {
        parts.push({
          lacking: withValueAt(value, list.path, null),
          path: list.path,
          place: Number(listPlace),
        });
      } else if (last && 'sent' in last) last.sent.push(entry);
      else parts.push({ sent: [entry] });
    }
  };

  let shift = 0;
  for (const [index, piece] of piecesOf(Number(held)).entries()) {
    const { start, length } = piece;
    const hash = hashes.slice(index * HASH, (index + 1) * HASH);
    // The piece may have moved by as many places as the piece before it, or by as many as the list has grown or shrunk,
    // or not at all.
    const shifts = new Set([shift, values.length - Number(held), 0, ...(length <= SMALL ? NEARBY : [])]);
    const place = [...shifts]
      .map((each) => start + each)
      .find((at) => at >= done && at + length <= values.length && hashAt(entries, at, piece) === hash);
    if (place === undefined) continue;
    sendUpTo(place);
    const last = parts.at(-1);
    if (last && 'kept' in last && last.kept[1] === start) last.kept[1] += length;
    else parts.push({ kept: [start, start + length] });
    done = place + length;
    shift = place - start;
  }
  sendUpTo(values.length);
  return parts.every((part) => 'sent' in part) ? undefined : { from, parts };
}
