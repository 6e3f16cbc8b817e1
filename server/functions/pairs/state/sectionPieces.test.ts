/*
 * Takes the tag of one version, asks `changeSince` for the change to the next, applies it with
 * `changedSection` to the copy that the phone holds, and compares the outcome with the next
 * version. Limits on what is sent show that the change stays small.
 */
import { changedSection } from '@/domain/base/sectionChange';
import { seededRandom } from '@/store/games/seededRandom';
import { changeSince } from './sectionPieces';
import { sectionOf } from './sections';

const record = (id: number | string) => ({ id, text: 'Смотря какая погода и кто готовит' });
const list = Array.from({ length: 1000 }, (_, id) => record(id));
const map = Object.fromEntries(list.map(({ id }) => [`paid:${id}`, 1]));

/**
 * The copies are new objects, so nothing remembered about the originals helps: equal content alone
 * has to give equal tags.
 */
const overWire = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value));

/** What a phone that holds one version makes of the change to the next. Neither has been seen before. */
function carry(before: object, after: object) {
  const { entries } = sectionOf(after);
  const change = entries && changeSince(sectionOf(overWire(before)).tag, entries);
  const held = overWire(before);
  const sent = change?.parts.flatMap((part) => ('sent' in part ? part.sent : [])).length;
  const { length } = JSON.stringify(change ?? after);
  return { held, sent, length, made: change && changedSection(held, overWire(change)) };
}

// The last column is the most entries that may be sent. Of 1000 entries, 64 at each end lie in
// pieces of 1, 3, 12 and 48, and the 872 between them in pieces of up to 146. So a change at 997
// sends the piece from 996 to 998, and the loss of 500 sends the other 145 of the piece from 356
// to 501.
test.each<[string, object, object, number]>([
  ['one more at the end', list, [...list, record('new')], 1],
  ['one more at the beginning', list, [record('new'), ...list], 1],
  ['the newest pushes the oldest out', list, [record('new'), ...list.slice(0, -1)], 1],
  ['one of the last is changed', list, list.with(997, record('changed')), 3],
  ['one in the middle is gone', list, list.toSpliced(500, 1), 146],
  ['a new key, and another count', map, { ...map, 'paid:0': 2, new: 1 }, 2],
  ['keys that are special', map, { ...map, ...JSON.parse('{"__proto__":1,"7":1}'), gone: undefined }, 2],
])('%s: little is sent, and the phone has the very same text', (_what, before, after, most) => {
  const { sent, made } = carry(before, after);
  // Compares texts, since `toEqual` would overlook another order of keys.
  expect(JSON.stringify(made)).toBe(JSON.stringify(after));
  expect(sent).toBeLessThanOrEqual(most);
});

test('records that are as they were stay the same objects, also those that were sent again', () => {
  // The whole piece around 500 is sent again: 146 records, of which 145 are unchanged.
  const { held, made } = carry(list, list.with(500, record('changed')));
  const others = (made as object[]).filter((each, place) => each !== (held as object[])[place]);
  expect(others).toEqual([record('changed')]);
});

const game = (turn: number, cards = list) => ({ id: 'game', wish: { cards, turn }, title: 'Фанты' });

test.each<[string, object[], object[], boolean]>([
  ['a move in the only game', [game(1)], [game(2)], false],
  [
    'a move after which the game stands elsewhere',
    [...list, game(1)],
    [...list.slice(1), game(2), record(0)],
    false,
  ],
  ['another deck', [...list, game(1)], [...list, game(2, list.with(3, record('changed')))], true],
])('%s: a deck is sent only to a phone that lacks it', (_what, before, after, withDeck) => {
  const { made, length } = carry(before, after);
  expect(JSON.stringify(made)).toBe(JSON.stringify(after));
  expect(length > JSON.stringify(list).length).toBe(withDeck);
});

test('whatever is done to a list, also to one with equal records, comes out right', () => {
  const random = seededRandom('lists');
  const below = (count: number) => Math.floor(random() * count);
  // There are only four different records, so the same piece can be found at several places.
  const some = (count: number) => Array.from({ length: count }, () => record(below(4)));
  let carried = 0;
  for (let round = 0; round < 300; round += 1) {
    const before = some(80 + below(200));
    const after = [...before];
    for (let edit = below(5); edit >= 0; edit -= 1)
      after.splice(below(after.length), below(6), ...some(below(6)));
    const { made } = carry(before, after);
    if (made) carried += 1;
    expect(made ?? after).toEqual(after);
  }
  // A round without a change compares `after` with itself, so most rounds have to carry one.
  expect(carried).toBeGreaterThan(250);
});

// The last tag is well formed, but its hashes cover the keys of a map, so none fits the list.
test.each([undefined, 7, '[]', '1000~', '9999999~AAAAAAAAAA', sectionOf(map).tag])(
  'for the tag %p there is no change, so the whole is sent',
  (tag) => {
    const { entries } = sectionOf(list);
    expect(entries && changeSince(tag, entries)).toBeUndefined();
  },
);
