/*
 * Puts a list or a map through 300 random edits, storing only the parts that `divide` adds and
 * deleting those no longer named, and rebuilds the value from what is left. `liesIn` has to note
 * the parts of each version before the next round, since `divide` looks them up there.
 */
import { drawFrom } from '@/store/testing/chances';
import { divide, joined, type Long, liesIn, partSize, partsOf, pieceOf, wholeText } from './parts';

test.each(['a list', 'a map'])(
  '%s can be put together from its parts after any change, and most of them stay',
  (kind) => {
    const draw = drawFrom(kind);
    const isList = kind === 'a list';
    const record = () => ({ id: draw.id(), text: 'ы'.repeat(draw.whole(900)) });
    const toValue = (records: object[]): Long =>
      isList ? records : Object.fromEntries(records.map((each) => [(each as { id: string }).id, each]));

    let records = Array.from({ length: 500 }, record);
    let value: Long = {};
    const stored = new Map<string, string>();
    let written = 0;
    for (let round = 0; round < 300; round += 1) {
      const place = draw.whole(records.length);
      records =
        draw.one([
          () => [...records, record()],
          () => [record(), ...records],
          () => records.toSpliced(place, 1, record()),
          () => records.toSpliced(place, 1),
          () => records.toSpliced(place, draw.whole(3), record(), record()),
        ])?.() ?? records;
      const next = toValue(records);
      const { parts, added } = divide(next, value);
      const kept = new Set(parts.map(({ key }) => key));
      for (const key of stored.keys()) if (!kept.has(key)) stored.delete(key);
      for (const { key, content } of added) stored.set(key, content);
      // The first round has no former parts and writes everything, which would hide how little the
      // later ones write.
      if (round > 0) written += added.reduce((sum, { length }) => sum + length, 0);
      liesIn(next, parts);
      value = next;

      // A part that is kept but was never stored becomes an empty text. `wholeText` leaves that
      // out, so its records are missing in the comparison below.
      const contents = parts.map(({ key }) => stored.get(key) ?? '');
      expect(JSON.parse(wholeText(isList, contents).join(''))).toEqual(value);
      expect(
        joined(
          isList,
          parts.map(({ key }) => pieceOf(value, partsOf(value), key)),
        ),
      ).toEqual(value);
    }
    expect(written / 300).toBeLessThan(60_000);
    // New records are written together with a small part beside them, so tiny parts don't pile up.
    expect(partsOf(value).length).toBeLessThan(40);
  },
);

test('a name without a value is in no part, since another server would count the names without it', () => {
  const value = { me: 'ы'.repeat(partSize.full), partner: undefined };
  const { parts, added } = divide(value, {});
  // The text of `me` alone fills a part, so a counted `partner` would show up as a second one.
  expect(parts).toMatchObject([{ count: 1 }]);
  // Such a part may be stored already.
  const contents = [...added.map(({ content }) => content), ''];
  expect(JSON.parse(wholeText(false, contents).join(''))).toEqual({ me: value.me });
});
