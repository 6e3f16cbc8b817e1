import { accountSnapshot as snapshot } from '@/cloud/testing/accountSnapshot';
import { pairState } from '@/store/testing/pairState';
import { cachedSnapshot, sameCachedSnapshot, serializeSnapshot } from './snapshotCache';

const photo = 'brenta-file:remote/a/b-1.jpg';

test('a snapshot comes back whole, with its references and without their addresses', () => {
  const shown = snapshot({ mediaUrls: { [photo]: 'https://secret' } });
  const text = serializeSnapshot(shown);
  expect(text).not.toContain('https://secret');
  expect(cachedSnapshot(text, 'anna')).toEqual({ ...shown, mediaUrls: { [photo]: '' } });
});

test('an earlier cache without a list of references still knows them', () => {
  const { profile } = snapshot();
  const state = pairState({ selfName: `see ${photo}` });
  const avatar = 'brenta-file:remote/avatar.png';
  const earlier = { version: 2, snapshot: snapshot({ state, profile: { ...profile, avatar } }) };
  expect(cachedSnapshot(JSON.stringify(earlier), 'anna')?.mediaUrls).toEqual({ [photo]: '', [avatar]: '' });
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
])('%s is no cache', (_what, stored) => {
  expect(cachedSnapshot(stored ? JSON.stringify(stored) : null, 'anna')).toBeUndefined();
  expect(cachedSnapshot('{"version":', 'anna')).toBeUndefined();
});

test('new addresses alone are no reason to write', () => {
  const shown = snapshot();
  expect(sameCachedSnapshot(shown, { ...shown, mediaUrls: {}, mediaTag: 'new' })).toBe(true);
  expect(sameCachedSnapshot(shown, { ...shown, revision: 11 })).toBe(false);
  expect(sameCachedSnapshot(undefined, shown)).toBe(false);
});
