/*
 * Checks how pictures in the dialogue become memories, how a deleted one stays away, and how days
 * are read from dates and laid out as a month. `syncMomentMessages` adds memories and links
 * messages to them by `momentId`, `removeMoment` notes exclusions that the next sync respects, and
 * `restoreMomentFromMessage` lifts them again. Calls that change nothing must return the same
 * state object, which is why many checks use `toBe`. Tests that look at a day set the time zone
 * themselves.
 */
import { withTimeZone } from '@/domain/base/localTime';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { Memory } from '@/domain/records/moments';
import type { PairState } from '@/domain/records/pairState';
import {
  calendarDays,
  isMomentMessage,
  memoryDay,
  removeMoment,
  restoreMomentExclusions,
  restoreMomentFromMessage,
  syncMomentMessages,
} from './memories';
import { savedMomentId } from './savedMomentId';

/** Still 13 February in New York. */
const VALENTINE = Date.UTC(2024, 1, 14, 3);

const photo = (id: string, more: Partial<ChatMessage> = {}): ChatMessage => ({
  id,
  from: 'partner',
  text: '',
  time: '10:00',
  createdAt: VALENTINE,
  imageUri: `file:///${id}`,
  ...more,
});

const memory = (id: string, more: Partial<Memory> = {}): Memory => ({
  id,
  title: '',
  date: '',
  imageKey: 'nature',
  ...more,
});

/**
 * The cast hides that just these three fields exist.
 */
const space = (messages: ChatMessage[], memories: Memory[] = []) =>
  ({ messages, memories, momentExclusions: [] as string[] }) as PairState;

// A valid `isoDate` comes first, then a written date with its year, then the local day of
// `createdAt`. An impossible day such as 31 February is refused instead of rolling over into
// March. The word "constructor" is a property that plain objects inherit, so it must not pass as
// the name of a month.
test.each([
  [{ date: '14 февраля', isoDate: '2024-02-14' }, '2024-02-14'],
  [{ date: '2024-02-14', isoDate: '2024-02-31' }, '2024-02-14'],
  [{ date: '4 Мая 2024 г.' }, '2024-05-04'],
  [{ date: '14 февраля' }, null],
  [{ date: '31 февраля 2024' }, null],
  [{ date: '14 constructor 2024' }, null],
  [{ date: 'Сегодня', createdAt: VALENTINE }, '2024-02-13'],
  [{ date: 'Сегодня' }, null],
])('tells the day of %j', (dated, day) => {
  expect(withTimeZone('America/New_York', () => memoryDay(dated))).toBe(day);
});

test('lays out a month in weeks from Monday on', () => {
  // February 2024 begins on a Thursday: three empty places, 29 days and three more empty places
  // make five weeks.
  const days = calendarDays('2024-02');
  expect(days).toHaveLength(35);
  expect([days[2], days[3], days[31], days[32]]).toEqual([null, '2024-02-01', '2024-02-29', null]);
  // This February begins on a Monday and has 28 days, so it needs no empty places.
  expect(calendarDays('2021-02')).toHaveLength(28);
  expect([calendarDays('2024-13'), calendarDays('2024-02-01'), calendarDays('')]).toEqual([[], [], []]);
});

describe('photos and drawings of the dialogue', () => {
  test('become memories on the day of the person', () => {
    // Has the id that the photo's memory would get, but shows another picture. The new memory
    // therefore takes the suffix ":photo" and leaves this one untouched.
    const taken = memory('message-moment:abc', { uri: 'file:///other' });
    const state = space([photo('abc')], [taken]);
    const synced = withTimeZone('America/New_York', () => syncMomentMessages(state));
    expect(synced.memories).toEqual([
      {
        id: 'message-moment:abc:photo',
        title: '',
        date: '13 февраля 2024',
        isoDate: '2024-02-13',
        sourceMessageId: 'abc',
        imageKey: 'nature',
        uri: 'file:///abc',
        visibility: 'shared',
        owner: 'partner',
        createdAt: VALENTINE,
      },
      taken,
    ]);
    expect(synced.messages[0]?.momentId).toBe('message-moment:abc:photo');
    expect(syncMomentMessages(synced)).toBe(synced);
    // The set names the messages to look at. The photo's message isn't among them, so nothing
    // changes.
    expect(syncMomentMessages(state, new Set(['other']))).toBe(state);
  });

  test('keep a memory that shows the same, and leave it as it is', () => {
    const drawing = ['#FF0000|M0 0', '#00FF00|M1 1'];
    const drawn = memory('drawn', { drawing });
    const synced = syncMomentMessages(
      space([photo('a', { imageUri: undefined, drawing: [...drawing] })], [drawn]),
    );
    expect(synced.memories[0]).toBe(drawn);
    expect(synced.memories).toHaveLength(1);
    expect(synced.messages[0]?.momentId).toBe('drawn');
    expect(syncMomentMessages(synced)).toBe(synced);
  });

  // Each case starts from a photo that would otherwise count. The file still has its `imageUri`,
  // and an empty `drawing` is the same as none.
  test.each<[string, Partial<ChatMessage>]>([
    ['the application', { from: 'system' }],
    ['an event', { systemEvent: { kind: 'result', key: 'a', updatedAt: 1, revision: 1 } }],
    ['a notice to one person', { notificationFor: 'me' }],
    ['a file', { file: { uri: 'file:///a.pdf', name: 'a.pdf' } }],
    ['a message without a picture', { imageUri: undefined, drawing: [] }],
  ])('are not those of %s', (_, more) => {
    expect(isMomentMessage(photo('a', more))).toBe(false);
  });
});

test('the cover of a wish that is shared once more makes no moment', () => {
  // The message already names a moment, the cover of a saved wish. No memory with that id is in
  // the state, and still none is made from the picture.
  const shared = photo('cover', { momentId: `${savedMomentId({ kind: 'wish', id: 'sea' })}:cover` });
  expect(syncMomentMessages(space([shared])).memories).toEqual([]);
});

test('a deleted memory stays away until it is brought back from its message', () => {
  const state = syncMomentMessages(space([photo('a'), photo('b')]));
  const removed = removeMoment(state, 'message-moment:a');
  expect(removed.memories.map(({ id }) => id)).toEqual(['message-moment:b']);
  // Both the memory and its message are noted. The next sync would otherwise find the photo
  // without a memory and make it again.
  expect(removed.momentExclusions).toEqual(['moment:message-moment:a', 'message:a']);
  expect(syncMomentMessages(removed)).toBe(removed);
  expect(removeMoment(removed, 'message-moment:a')).toBe(removed);

  // Lifts both exclusions and makes the memory anew from the message, which is still in the
  // dialogue.
  const restored = restoreMomentFromMessage(removed, 'a');
  expect(restored.memories.map(({ id }) => id)).toEqual(['message-moment:a', 'message-moment:b']);
  expect(restored.momentExclusions).toEqual([]);
  expect(restoreMomentFromMessage(restored, 'a')).toBe(restored);
  expect(restoreMomentFromMessage(restored, 'gone')).toBe(restored);
});

test('restores exclusions from anything that was stored', () => {
  // An entry needs a known prefix with an id after it, and repeated ones are kept once. So
  // "message:" and "a" drop out, as do the number and null.
  expect(restoreMomentExclusions(['moment:a', 'message:', 7, null, 'moment:a', 'message:b', 'a'])).toEqual([
    'moment:a',
    'message:b',
  ]);
  expect(restoreMomentExclusions({ 0: 'moment:a' })).toEqual([]);
});
