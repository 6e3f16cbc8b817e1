import { accountSnapshot } from '@/cloud/testing/accountSnapshot';
import type { PairReply } from '@/store/functionContract';
import { restoreSections } from './restoreSections';

const known = accountSnapshot({ mediaUrls: { a: 'https://a' }, mediaTag: 'media' });
const base = { snapshot: known, tags: { notes: 'n1', wishes: 'w1' } };
const { state: _state, mediaUrls: _urls, mediaTag: _tag, ...head } = known;
const reply = (changes: Partial<PairReply>): PairReply => ({ ...head, ...changes });

test('what has not changed comes from the device, and nothing that is not named', () => {
  const wishes = [{ id: 'w' }] as never;
  const whole = restoreSections(
    reply({ sections: { wishes }, sectionTags: { notes: 'n1', wishes: 'w2' } }),
    base,
  );
  expect(whole.state).toEqual({ notes: known.state?.notes, wishes });
  expect(whole.state?.notes).toBe(known.state?.notes);
  expect(whole).toMatchObject({ mediaUrls: { a: 'https://a' }, mediaTag: 'media' });
  expect(whole).not.toHaveProperty('sections');
});

test.each<[string, Partial<PairReply>]>([
  ['another tag', { sectionTags: { notes: 'n2' } }],
  ['a field that the device never had', { sectionTags: { constructor: 'n1' } }],
  ['another role', { sectionTags: { notes: 'n1' }, pair: { id: 'pair', role: 'partner', connected: true } }],
])('%s does not fit to what the device has', (_what, changes) => {
  expect(() => restoreSections(reply({ sections: {}, ...changes }), base)).toThrow('INVALID_SNAPSHOT_BASE');
  expect(() => restoreSections(reply({ sections: {}, ...changes }))).toThrow('INVALID_SNAPSHOT_BASE');
});

test('a change is carried out on the version that it was made for, and on no other', () => {
  const [kept, sent] = [{ id: 'kept' }, { id: 'sent' }];
  const held = { ...base, snapshot: { ...known, state: { ...known.state, wishes: [kept] } as never } };
  const changeOf = (from: string) =>
    reply({
      sections: {},
      sectionTags: { wishes: 'w2' },
      sectionChanges: { wishes: { from, parts: [{ sent: [sent] }, { kept: [0, 1] }] } },
      moreMediaUrls: { b: 'https://b' },
    });
  const { state, mediaUrls } = restoreSections(changeOf('w1'), held);
  expect(state).toEqual({ wishes: [sent, kept] });
  expect(mediaUrls).toEqual({ a: 'https://a', b: 'https://b' });
  const again = restoreSections(reply({ moreMediaUrls: { a: 'https://a' } }), held);
  expect(again.mediaUrls).toBe(known.mediaUrls);
  expect(() => restoreSections(changeOf('w0'), held)).toThrow('INVALID_SNAPSHOT_BASE');
});
