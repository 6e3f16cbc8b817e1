import { accountSnapshot as snapshot } from '@/cloud/testing/accountSnapshot';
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

test('a copy of an earlier version, in one text, is read with its references, and asks for the addresses', async () => {
  const { profile } = snapshot();
  const state = pairState({ selfName: `see ${photo}` });
  const avatar = 'brenta-file:remote/avatar.png';
  const earlier = snapshot({ state, mediaTag: 'media', profile: { ...profile, avatar } });
  const readEntry = (entry: object) => read({ [snapshotKey('anna')]: JSON.stringify(entry) });
  expect(await readEntry({ version: 2, mediaRefs: [photo], snapshot: earlier })).toEqual({
    ...earlier,
    mediaTag: undefined,
    mediaUrls: { [photo]: '' },
  });
  const known = await readEntry({ version: 2, snapshot: earlier });
  expect(known?.mediaUrls).toEqual({ [photo]: '', [avatar]: '' });
});

test('a copy from before an update has the fields that came with it', async () => {
  const { customGames: _, ...state } = pairState({ browseHints: { questions: true, activities: true } });
  const texts = Object.fromEntries(snapshotTexts(snapshot({ state: state as PairState })));
  expect((await read(texts))?.state).toEqual({ ...state, customGames: [] });
});

test.each<[string, unknown]>([
  ['no text', null],
  ['another version', { version: 1, snapshot: snapshot() }],
  ['another user', { version: 2, snapshot: snapshot({ profile: { ...snapshot().profile, id: 'boris' } }) }],
  ['no state', { version: 2, snapshot: snapshot({ state: undefined }) }],
  [
    "the partner's state",
    { version: 2, snapshot: snapshot({ state: pairState({ activePerson: 'partner' }) }) },
  ],
  ['no snapshot', { version: 2 }],
])('%s is no copy', async (_what, stored) => {
  expect(await read(stored ? { [snapshotKey('anna')]: JSON.stringify(stored) } : {})).toBeUndefined();
});

test('new addresses alone are no reason to write', () => {
  const shown = snapshot();
  expect(sameCachedSnapshot(shown, { ...shown, mediaUrls: {}, mediaTag: 'new' })).toBe(true);
  expect(sameCachedSnapshot(shown, { ...shown, revision: 11 })).toBe(false);
  expect(sameCachedSnapshot(undefined, shown)).toBe(false);
});
