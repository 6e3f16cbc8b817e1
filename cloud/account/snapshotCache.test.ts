import { accountSnapshot as snapshot } from '@/cloud/testing/accountSnapshot';
import type { AccountSnapshot } from '@/domain/records/account';
import type { PairState } from '@/domain/records/pairState';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { pairState } from '@/store/testing/pairState';
import { sameCachedSnapshot, snapshotKey, snapshotTexts, storedSnapshot } from './snapshotCache';

const photo = 'brenta-file:remote/a/b-1.jpg';

const read = async (values: Record<string, string>) =>
  (await storedSnapshot(memoryStorage(values), 'anna')).snapshot;

test('a snapshot comes back whole, with the addresses of its media', async () => {
  const shown = snapshot({ mediaTag: 'media', mediaUrls: { [photo]: 'https://photo' } });
  const texts = Object.fromEntries(snapshotTexts(shown));
  expect(await read(texts)).toEqual(shown);

  const section = Object.keys(texts).find((key) => key.endsWith(':messages')) ?? '';
  for (const damaged of [{ [section]: '[{' }, { [snapshotKey('anna')]: '{"version":' }]) {
    expect(await read({ ...texts, ...damaged })).toBeUndefined();
  }
  delete texts[section];
  expect(await read(texts)).toBeUndefined();
});

test('a copy from before an update has the fields that came with it', async () => {
  const { customGames: _, ...state } = pairState({ browseHints: { questions: true, activities: true } });
  const texts = Object.fromEntries(snapshotTexts(snapshot({ state: state as PairState })));
  expect((await read(texts))?.state).toEqual({ ...state, customGames: [] });
});

test.each<[string, Partial<AccountSnapshot>]>([
  ['another user', { profile: { ...snapshot().profile, id: 'boris' } }],
  ['no state', { state: undefined }],
  ["the partner's state", { state: pairState({ activePerson: 'partner' }) }],
])('%s is no copy', async (_what, fields) => {
  const stored = snapshot(fields);
  const { [snapshotKey(stored.profile.id)]: entry = '', ...sections } = Object.fromEntries(
    snapshotTexts(stored),
  );
  expect(await read({ ...sections, [snapshotKey('anna')]: entry })).toBeUndefined();
});

test('what another version has kept, or nothing, is no copy', async () => {
  const key = snapshotKey('anna');
  const { [key]: entry = '', ...sections } = Object.fromEntries(snapshotTexts(snapshot()));
  const another = JSON.stringify({ ...JSON.parse(entry), version: 2 });
  for (const text of [another, '{"version":3}', '']) {
    expect(await read({ ...sections, [key]: text })).toBeUndefined();
  }
});

test('new addresses alone are no reason to write', () => {
  const shown = snapshot();
  expect(sameCachedSnapshot(shown, { ...shown, mediaUrls: {}, mediaTag: 'new' })).toBe(true);
  expect(sameCachedSnapshot(shown, { ...shown, revision: 11 })).toBe(false);
  expect(sameCachedSnapshot(undefined, shown)).toBe(false);
});
