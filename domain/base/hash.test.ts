import { derivedId, hashCharacters, hashUnits } from './hash';

test('the published values of the hash', () => {
  expect(['', 'a', 'foobar'].map((text) => hashUnits(text).toString(16))).toEqual([
    '811c9dc5',
    'e40c292c',
    'bf9cf968',
  ]);
  expect(hashUnits('bar', hashUnits('foo'))).toBe(hashUnits('foobar'));
});

test('an emoji counts once by character and twice by unit', () => {
  expect(hashCharacters('да💜')).toBe(hashUnits('да\ud83d'));
  expect(hashUnits('да💜')).not.toBe(hashCharacters('да💜'));
});

test('derived ids have the form of random ones and differ by subject', () => {
  const id = derivedId(1_700_000_000_000, ['me', 'game', 5]);
  expect(id).toMatch(/^1700000000000-[0-9a-z]{5}$/);
  expect(derivedId(1_700_000_000_000, ['me', 'game', 5])).toBe(id);
  expect(derivedId(1_700_000_000_000, ['me', 'game5'])).not.toBe(id);
  expect(derivedId(1, ['x'], 6)).toMatch(/^1-[0-9a-z]{6}$/);
});
