import { accountSnapshot as snapshot } from '@/cloud/testing/accountSnapshot';
import { currentCatalogueUpdate } from '@/domain/catalogue/catalogueUpdate';
import '@/domain/catalogue/liveCatalogue';
import type { AccountSnapshot } from '@/domain/records/account';
import { pairState } from '@/store/testing/pairState';
import { acceptedSnapshot, stableSnapshot } from './accountSnapshot';

const now = Date.parse('2030-01-01T00:00:00Z');
const invitation = { pair_id: 'pair', code: 'AB2CD3', expires_at: '2030-01-05T00:00:00Z' };
const alone = { id: 'pair', role: 'me', connected: false } as const;
const copy = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value));

describe('of what arrives is shown', () => {
  const shown = snapshot({ revision: '10' });
  const accept = (incoming: AccountSnapshot, knownScope = 0) =>
    acceptedSnapshot({ incoming, userId: 'anna', knownScope, shown, now });

  test('nothing of another user, an earlier pair or an older state', () => {
    const scoped = (version?: string) => ({ ...shown.profile, pair_scope_version: version });
    expect(accept({ ...shown, profile: { ...shown.profile, id: 'boris' } })).toBeUndefined();
    expect(accept({ ...shown, profile: scoped('3') }, 4)).toBeUndefined();
    expect(accept({ ...shown, profile: scoped() }, 4)).toBeUndefined();
    expect(accept({ ...shown, revision: 9, invitation })).toBeUndefined();
    expect(accept({ ...shown, profile: scoped('4') }, 4)).toBeDefined();
    expect(accept({ ...shown, revision: undefined, state: pairState() })).toBeDefined();
    expect(accept({ ...shown, revision: 1, pair: { ...alone, id: 'new pair' } })).toBeDefined();
  });

  test('the catalogue of an older state all the same, unless it cannot be installed', () => {
    const catalogue = { version: 1, tag: 'spring', materials: [] };
    expect(accept({ ...shown, revision: 9, catalogue })).toBeUndefined();
    expect(currentCatalogueUpdate()).toBe(catalogue);
    expect(accept({ ...shown, revision: 11 })?.catalogue).toBe(catalogue);

    const override = { id: 'unknown', recommendationTags: {} } as never;
    const broken = { version: 2, tag: 'broken', materials: [], collections: [override] };
    expect(() => accept({ ...shown, revision: 12, catalogue: broken })).toThrow('INVALID_COLLECTION');
  });
});

describe('what has not changed stays the same object', () => {
  const shown = snapshot({ pair: alone, invitation, mediaUrls: { 'brenta-file:remote/a.jpg': 'https://a' } });
  const merge = (changes: Partial<AccountSnapshot>) =>
    stableSnapshot(shown, { ...copy(shown), state: shown.state, ...changes }, now);

  test('all of it when nothing has changed', () => {
    expect(merge({})).toBe(shown);
    expect(merge({ state: undefined, notModified: true })).toBe(shown);
    expect(merge({ mediaUrls: undefined })).toBe(shown);
  });

  test('of a state that comes whole, the sections with the tags that the device knows', () => {
    const known = snapshot({ sectionTags: { notes: 'a', messages: 'a' } });
    const incoming = { ...copy(known), revision: 11, sectionTags: { notes: 'a', messages: 'b' } };
    const state = stableSnapshot(known, incoming, now)?.state;
    expect(state?.notes).toBe(known.state?.notes);
    // `messages` has another tag, and `wishes` has none, so nobody knows whether they are the same.
    for (const name of ['messages', 'wishes'] as const) expect(state?.[name]).toBe(incoming.state?.[name]);
  });

  test('or every part but the changed one', () => {
    const { profile, pair, state } = shown;
    const addresses = merge({ mediaUrls: { 'brenta-file:remote/a.jpg': 'https://b' } });
    expect(addresses).not.toBe(shown);
    for (const part of ['profile', 'pair', 'invitation', 'state'] as const) {
      expect(addresses?.[part]).toBe(shown[part]);
    }
    const restated = merge({ state: copy(state) });
    expect(restated).not.toBe(shown);
    expect(restated?.profile).toBe(profile);
    expect(restated?.pair).toBe(pair);
  });

  test('but nothing is carried over to another pair or role', () => {
    const elsewhere = merge({
      pair: { ...alone, id: 'new pair' },
      state: undefined,
      mediaUrls: undefined,
      notModified: true,
    });
    expect(elsewhere).toMatchObject({ profile: shown.profile, pair: { id: 'new pair' } });
    for (const part of ['state', 'mediaUrls', 'invitation'] as const)
      expect(elsewhere?.[part]).toBeUndefined();
  });
});

test.each<[string, Partial<AccountSnapshot>, boolean]>([
  ['an open one', {}, true],
  ['one without end', { invitation: { ...invitation, expires_at: 'infinity' } }, true],
  ['one that is over', { invitation: { ...invitation, expires_at: '2029-12-31T23:59:59Z' } }, false],
  ['one with a broken date', { invitation: { ...invitation, expires_at: 'soon' } }, false],
  ['one with a broken code', { invitation: { ...invitation, code: 'ab2cd3' } }, false],
  ['one of another pair', { invitation: { ...invitation, pair_id: 'other' } }, false],
  ['one that was accepted', { pair: { ...alone, connected: true } }, false],
])('an invitation is kept while it can be accepted: %s', (_what, changes, kept) => {
  const merged = stableSnapshot(undefined, snapshot({ pair: alone, invitation, ...changes }), now);
  expect(Boolean(merged?.invitation)).toBe(kept);
});

test('a reply that says nothing about the invitation leaves it open', () => {
  const shown = snapshot({ pair: alone, invitation });
  expect(stableSnapshot(shown, snapshot({ pair: alone, revision: 11 }), now)?.invitation).toBe(invitation);
});
