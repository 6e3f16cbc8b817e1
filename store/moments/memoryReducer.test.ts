/*
 * Runs actions on small pair states and compares the messages, memories and saved moments that
 * result. The first tests follow photos and answers through several actions in a row, including
 * some that come late or twice; later ones cover editing a memory and reading stored data back.
 * Where nothing may change, `toBe` asks for the very same state object, which is stricter than
 * equal content.
 */
import type { Memory } from '@/domain/records/moments';
import { pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { restoreMemories, restoreSavedMoments } from './restoreMoments';

const now = Date.UTC(2026, 2, 10, 12);
const photo = (id: unknown, uri: unknown = `file:///${id}`) => ({ id, uri });
const capture = (...photos: unknown[]) => ({ type: 'MOMENTS_CAPTURE', person: 'me', photos, now });
const own = { kind: 'own', id: 'day' };

const memory = (fields: Partial<Memory> = {}): Memory => ({
  id: 'a',
  title: 'Море',
  date: '',
  imageKey: 'city',
  ...fields,
});

test('photos go to the dialogue and become memories, which can be deleted and brought back', () => {
  // Of the five entries, just the first gets through. The second repeats the id `a`, the third has
  // an empty id, the fourth a blank uri, and the last is no object. The repeat passes the check of
  // the photos and is dropped when it is sent as a message.
  const state = run(
    pairState(),
    capture(photo('a'), photo('a', 'file:///b'), photo(''), photo('c', ' '), null),
  );
  expect(state.messages).toEqual([
    {
      id: 'a',
      from: 'me',
      text: '',
      time: expect.stringMatching(/^\d\d:\d\d$/),
      imageUri: 'file:///a',
      createdAt: now,
      momentId: state.memories[0]?.id,
    },
  ]);
  expect(state.memories).toMatchObject([{ sourceMessageId: 'a', uri: 'file:///a', owner: 'me' }]);

  // Sending the same photo again doesn't undo the deletion, since the message `a` still exists. It
  // takes `MOMENT_FROM_MESSAGE` to do that.
  const deleted = run(state, { type: 'MEMORY_DELETE', id: state.memories[0]?.id }, capture(photo('a')));
  expect([deleted.memories, deleted.messages.length]).toEqual([[], 1]);
  expect(run(deleted, { type: 'MOMENT_FROM_MESSAGE', id: 'a' }).memories).toHaveLength(1);
});

test('a moment is saved with its photos, and takes them along when it is deleted', () => {
  const photos = [photo('a'), photo('b'), photo('c', '')];
  const saved = run(pairState(), { type: 'MOMENT_SAVE', source: own, answer: ' Море ', photos, now });
  const [moment] = saved.savedMoments;
  expect(saved.messages.map(({ id, from }) => [id, from])).toEqual([
    ['a', 'me'],
    ['b', 'me'],
  ]);
  // The media are listed in the opposite order to `memories`. Photo `c` has no uri and appears in
  // neither.
  expect(moment?.mediaIds).toEqual([saved.memories[1]?.id, saved.memories[0]?.id]);
  expect(moment?.answers).toEqual({ me: 'Море' });
  const answered = run(saved, { type: 'MOMENT_ANSWER', id: moment?.id, answer: 'Горы' });
  expect(answered.savedMoments[0]?.answers).toEqual({ me: 'Горы' });
  expect(run(answered, { type: 'MOMENT_DELETE', id: moment?.id })).toMatchObject({
    savedMoments: [],
    memories: [],
  });
});

test('words that come too late for a moment become one of the writer’s own, once', () => {
  // The wish is there but not done, and what is written about it ends up under a source of the
  // kind `own`.
  const sea = { id: 'sea', title: 'Море', subtitle: '', category: '', done: false };
  const state = pairState({ wishes: [sea] });
  const source = { kind: 'wish', id: 'sea' };
  const late = { type: 'MOMENT_SAVE', source, answer: 'Волны', photos: [photo('a')] };
  const saved = run(state, late);
  const moment = { source: { kind: 'own' }, answers: { me: 'Волны' }, mediaIds: [expect.any(String)] };
  expect(saved.savedMoments).toMatchObject([moment]);
  // The action carries no `now`, so the repeat takes its time from the clock again; still neither
  // the photo nor the words are added twice.
  expect(run(saved, late)).toBe(saved);

  const answered = run(state, { type: 'MOMENT_ANSWER', id: 'deleted', answer: 'Закат' });
  expect(answered.savedMoments).toMatchObject([{ source: { kind: 'own' }, answers: { me: 'Закат' } }]);
  // The person has answered on two phones, which knew neither of each other nor that the moment was deleted.
  const fromOther = { type: 'MOMENT_ANSWER', id: 'deleted', answer: 'Рассвет', before: '' };
  const both = run(answered, fromOther);
  // With an empty `before`, the new words replace nothing: they are put in front of the stored
  // ones, on a line of their own.
  expect(both.savedMoments).toMatchObject([{ answers: { me: 'Рассвет\nЗакат' } }]);
  // Either answer is already part of the joined text, so sending it again changes nothing.
  for (const answer of ['Рассвет', 'Закат']) expect(run(both, { ...fromOther, answer })).toBe(both);
});

describe('a memory', () => {
  const old = memory({ sourceMessageId: 'm', owner: 'partner', createdAt: 5, uri: 'file:///a' });
  const state = pairState({ memories: [old] });

  test('is added by who acts, and changed without changing hands', () => {
    const added = run(state, {
      type: 'MEMORY_SAVE',
      memory: memory({ id: 'b', owner: 'partner', createdAt: 1 }),
    });
    expect(added.memories.map(({ id, owner }) => [id, owner])).toEqual([
      ['b', 'me'],
      ['a', 'partner'],
    ]);
    expect(added.memories[0]?.createdAt).toBeGreaterThan(1);

    // `date` has the wrong type and is dropped. `owner` and `createdAt` are well formed, but an
    // existing memory keeps its own.
    const changes = { id: 'a', title: 'Горы', owner: 'me', createdAt: 9, date: 7 };
    // Each entry builds on the result of the one before: `null` has no id and changes nothing, and
    // the last adds a day without taking back the new title. 2024 is a leap year, so its 29
    // February is valid.
    const changed = run(state, {
      type: 'MEMORIES_SAVE',
      memories: [changes, null, { id: 'a', isoDate: '2024-02-29' }],
    });
    expect(changed.memories).toEqual([
      { ...old, title: 'Горы', isoDate: '2024-02-29', visibility: 'shared', updatedAt: expect.any(Number) },
    ]);
    const caption = { type: 'MEMORY_CAPTION', id: 'a', title: ' Горы ' };
    expect(run(changed, caption).memories[0]?.title).toBe(' Горы ');
  });

  // Reasons for refusal include an id or source message already in use, a day that doesn't exist,
  // a caption equal to the title, and a person who isn't the one acting.
  test.each([
    { type: 'MEMORY_ADD', memory: memory({ sourceMessageId: 'x' }) },
    { type: 'MEMORY_ADD', memory: memory({ id: 'b', sourceMessageId: 'm' }) },
    { type: 'MEMORY_ADD', memory: memory({ id: 'b', isoDate: '2026-02-30' }) },
    { type: 'MEMORY_ADD' },
    { type: 'MEMORY_SAVE', memory: memory({ isoDate: '2026-02-30' }) },
    { type: 'MEMORIES_SAVE', memories: {} },
    { type: 'MEMORY_CAPTION', id: 'a', title: 'Море' },
    { type: 'MEMORY_CAPTION', id: 'a' },
    { ...capture(photo('a')), person: 'partner' },
    { type: 'MOMENTS_CAPTURE', person: 'me' },
    { type: 'MOMENT_SAVE', source: own },
    { type: 'MOMENT_SAVE', source: { kind: 'cat', id: 'x' }, answer: 'a', photos: [] },
    { type: 'MOMENT_SAVE', answer: 'a', photos: [] },
    { type: 'MOMENT_ANSWER', id: 'x' },
  ])('is not touched by %j', (action) => {
    expect(run(state, action)).toBe(state);
  });
});

test('stored memories and moments are kept without their broken fields, each once', () => {
  // The last entry has the id `a` again and gives way to the one before it. The written date
  // yields `isoDate`, and the drawing is dropped because its entry isn't text.
  expect(restoreMemories([null, { id: 'a', date: '14 Февраля 2024', drawing: [5] }, memory()])).toEqual([
    {
      id: 'a',
      title: '',
      date: '14 Февраля 2024',
      isoDate: '2024-02-14',
      imageKey: '',
      visibility: 'shared',
    },
  ]);
  const { savedMoments } = run(pairState(), {
    type: 'MOMENT_SAVE',
    source: own,
    answer: 'Море',
    photos: [],
    now,
  });
  const [moment] = savedMoments;
  expect(restoreSavedMoments(JSON.parse(JSON.stringify(savedMoments)))).toEqual(savedMoments);
  // Loses the partner's answer, the media and the title, which leaves the moment as it was saved,
  // since it had none of these. The intact copy after it has the same id and is left out.
  const broken = { ...moment, answers: { me: 'Море', partner: 5 }, mediaIds: 'x', title: null };
  expect(restoreSavedMoments([{ id: 'x' }, broken, moment])).toEqual(savedMoments);
});
