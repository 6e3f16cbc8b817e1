/*
 * Feeds sequences of actions to `run` and looks at the notes, messages and points in the state
 * that comes out. A `PERSON` action changes who acts for the actions after it, so the order within
 * a sequence matters. Saves that carry a `base`, made by `noteBase` from the note the writer
 * started with, are merged with what is stored meanwhile. Many cases continue from an earlier
 * result, and `toBe` on the whole state shows that an action was ignored.
 */
import type { Note, NoteNode } from '@/domain/records/notes';
import type { PairState } from '@/domain/records/pairState';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { noteBase } from './mergeNotes';

const note = (fields: Partial<Note> = {}): Note => ({
  id: 'n',
  title: 'Дом',
  color: '#ffffff',
  text: '',
  ...fields,
});
const save = (fields: Partial<Note> = {}) => ({ type: 'NOTE_SAVE', note: note(fields) });
const partner = { type: 'PERSON', person: 'partner' };

test('a new note is announced once, and each change counts as a contribution up to three a day', () => {
  const first = run(pairState({ notes: [note({ id: 'old' })] }), save({ text: 'Ключ под ковриком' }));
  expect(first.notes.map(({ id }) => id)).toEqual(['n', 'old']);
  expect(first.notes[0]).toMatchObject({ owner: 'me', sharedOnce: true, kind: 'note' });
  expect(first.messages).toEqual([
    {
      id: 'shared-note:n',
      from: 'me',
      text: 'Заметка: Дом',
      time: expect.stringMatching(/^\d\d:\d\d$/),
      createdAt: first.notes[0]?.updatedAt,
      sharedNote: {
        sourceId: 'n',
        title: 'Дом',
        nodes: [{ id: 'n:text:0', type: 'paragraph', runs: [{ text: 'Ключ под ковриком' }] }],
      },
    },
  ]);
  expect(first.pointHistory).toMatchObject([{ amount: 3, label: 'Вклад в общее', source: 'shared' }]);
  // Trimming removes the space and a missing visibility counts as `shared`, so the content key is
  // the same and the save is ignored.
  expect(run(first, save({ text: 'Ключ под ковриком ', visibility: 'shared' }))).toBe(first);

  const later = run(first, partner, ...['2', '3', '4', '5'].map((text) => save({ text })));
  expect(later.messages).toBe(first.messages);
  expect(later.notes[0]).toMatchObject({ text: '5', owner: 'me', createdAt: first.notes[0]?.createdAt });
  // The first save gives 3, then the partner's first three saves give 3 each: 3 + 9 = 12. The
  // fourth adds nothing, and a limit shared by both people would stop at 9.
  expect(later.activityPoints).toBe(12);
});

test('a note stands in the dialogue at the time when it was written, however late it arrives', () => {
  const yesterday = Date.now() - 86_400_000;
  // The action brings its own `now`; both times of the note and that of the message follow it, not
  // the clock.
  const { notes, messages } = run(pairState(), { ...save({ text: 'Ключ' }), now: yesterday });
  expect([notes[0]?.createdAt, notes[0]?.updatedAt, messages[0]?.createdAt]).toEqual(
    Array(3).fill(yesterday),
  );
});

test('an older note that was hidden meanwhile stays so when an edit arrives late', () => {
  const old = note({ text: 'Кольцо' });
  // `old` has no visibility, which means `shared`, so this field is no change against the base.
  // Taken as a choice, it would uncover a note that was made private in between.
  const edited = { ...old, text: 'Кольцо!', visibility: 'shared' };
  const { notes } = run(pairState({ notes: [old] }), save({ text: 'Кольцо', visibility: 'private' }), {
    type: 'NOTE_SAVE',
    note: edited,
    base: noteBase(old),
  });
  expect(notes).toMatchObject([{ text: 'Кольцо!', visibility: 'private' }]);
});

test('a save that has waited leaves what the partner has written meanwhile', () => {
  const line = (id: string, text: string): NoteNode => ({ id, type: 'paragraph', runs: [{ text }] });
  const old = note({ document: [line('a', 'Хлеб')] });
  const written = { ...old, document: [line('a', 'Хлеб'), line('b', 'Чай')] };
  const late = { type: 'NOTE_SAVE', note: written, base: noteBase(old) };
  const hers = { type: 'NOTE_SAVE', note: { ...old, document: [line('a', 'Батон')] }, base: noteBase(old) };

  const both = run(pairState({ notes: [old] }), partner, hers, { type: 'PERSON', person: 'me' }, late);
  // Line `a` reads in the late save as in its base, so the partner's `Батон` stands, and only line
  // `b` is new.
  expect(both.notes).toMatchObject([{ text: 'Батон\nЧай', visibility: undefined }]);
  // An earlier version of the application sends no `base`, so its save replaces the whole text.
  expect(run(both, { ...late, base: undefined }).notes).toMatchObject([{ text: 'Хлеб\nЧай' }]);

  const taken = { ...hers, note: { ...old, visibility: 'private' } };
  // The partner now owns `n` and it is private, so the late save can't go into it. The text
  // becomes a new note of the writer, placed before it.
  const apart = run(pairState({ notes: [old] }), partner, taken, { type: 'PERSON', person: 'me' }, late);
  expect(apart.notes).toMatchObject([
    { text: 'Хлеб\nЧай', visibility: 'private', owner: 'me' },
    { id: 'n', text: 'Хлеб', owner: 'partner' },
  ]);
  // The next save that was waiting goes on from the text that is now a note of its own.
  const later = { ...written, document: [line('a', 'Хлеб'), line('b', 'Чай'), line('c', 'Мёд')] };
  // This save still names `n`, yet it reaches the note made before: the count stays at two and the
  // partner's `n` keeps its text.
  expect(run(apart, { ...late, note: later, base: noteBase(written) }).notes).toMatchObject([
    { text: 'Хлеб\nЧай\nМёд', visibility: 'private', leftOver: true },
    { id: 'n', text: 'Хлеб' },
  ]);
});

test('a phone that knows fewer fields of a note takes none of them back', () => {
  const old = note({ text: 'Кольцо' });
  const newer = { ...old, pictureOfNextYear: 'sea' };
  // Even a save without a base, which replaces the text, must keep a field that it doesn't
  // mention.
  for (const base of [undefined, noteBase(old)]) {
    const { notes } = run(pairState({ notes: [newer] }), { ...save({ text: 'Кольцо!' }), base });
    expect(notes).toMatchObject([{ text: 'Кольцо!', pictureOfNextYear: 'sea' }]);
  }
});

test('who takes a note for themselves leaves the partner a copy of what they had not seen', () => {
  const line = (id: string, text: string): NoteNode => ({ id, type: 'paragraph', runs: [{ text }] });
  const old = note({ document: [line('a', 'Хлеб')] });
  // The base is the note before the partner's `Чай`, so that line is unseen by the person who
  // takes the note.
  const take = { type: 'NOTE_SAVE', note: { ...old, visibility: 'private' }, base: noteBase(old) };
  const more = {
    type: 'NOTE_SAVE',
    note: { ...old, document: [line('a', 'Хлеб'), line('b', 'Чай')] },
    base: noteBase(old),
  };
  const written = run(pairState({ notes: [old] }), partner, more, { type: 'PERSON', person: 'me' });
  const [copy, taken] = run(written, take).notes as [Note, Note];
  expect(copy).toMatchObject({ text: 'Хлеб\nЧай', visibility: 'private', owner: 'partner', leftOver: true });
  expect(taken).toMatchObject({ id: 'n', text: 'Хлеб\nЧай', visibility: 'private', owner: 'me' });
  const [seen] = written.notes as [Note];
  expect(run(written, { ...take, base: noteBase(seen) }).notes).toHaveLength(1);
  // The partner gets no copy of words that the person has written themselves, on another phone.
  expect(run(pairState({ notes: [old] }), more, take).notes).toMatchObject([
    { text: 'Хлеб\nЧай', owner: 'me' },
  ]);
});

test('what two have written and one note cannot hold stands in others, and stays there', () => {
  const lines = (who: string, count: number) =>
    Array.from({ length: count }, (_, place): NoteNode => {
      const id = `${who}${place}`;
      return { id, type: 'paragraph', runs: [{ text: id }] };
    });
  const me = { type: 'PERSON', person: 'me' };
  const old = note({ document: lines('o', 300) });
  const writing = (document: NoteNode[], from: Note) => ({
    type: 'NOTE_SAVE',
    note: { ...from, document },
    base: noteBase(from),
  });
  const withMore = (who: string, from = old) => writing([...(from.document ?? []), ...lines(who, 150)], from);
  // Each save fits alone with 300 + 150 = 450 lines, but together they make 600, over the
  // `NOTE_NODE_LIMIT` of 500, so the rest goes into a second note.
  const both = run(pairState({ notes: [old] }), partner, withMore('p'), me, withMore('m'));
  const textOf = ({ notes }: typeof both) => notes.map(({ text }) => text).join();
  for (const { id } of [...lines('p', 150), ...lines('m', 150)]) expect(textOf(both)).toContain(id);
  // Sent again, the same save finds its lines in place, spread over two notes, and must not add
  // them twice.
  expect(run(both, withMore('m'))).toBe(both);

  // The partner goes on in the second note, and once more both write too much into the first.
  const [second, first] = both.notes as [Note, Note];
  // Cut back to 300 lines, the first note has room for the 150 of `q` but not for those of `r`
  // too, so it overflows once more.
  const shorter = { ...first, document: first.document?.slice(0, 300) };
  const again = run(
    both,
    partner,
    writing([...(second.document ?? []), ...lines('later', 1)], second),
    writing(shorter.document ?? [], first),
    withMore('q', shorter),
    me,
    withMore('r', shorter),
  );
  for (const who of ['later0', 'm149', 'q149', 'r149']) expect(textOf(again)).toContain(who);
  expect(again.notes).toHaveLength(3);
});

test('a tick finds its item in a list that has changed, and two ticks are no untick', () => {
  const list = run(pairState(), save({ checks: ['Чай', 'Сыр'].map((text) => ({ text, done: false })) }));
  // The index is out of date: place 0 holds `Чай`. The item's text decides.
  const tick = { type: 'NOTE_CHECK', id: 'n', index: 0, item: { text: 'Сыр', done: false } };
  const ticked = run(list, tick);
  expect(ticked.notes[0]?.checks).toEqual([
    { text: 'Чай', done: false },
    { text: 'Сыр', done: true },
  ]);
  // The action tells what the person saw, an unticked `Сыр`. Once that is ticked, the same action
  // finds nothing to do, where a plain toggle would undo it.
  expect(run(ticked, tick)).toBe(ticked);
  expect(run(ticked, { ...tick, item: { text: 'Мёд', done: false } })).toBe(ticked);
});

test('a tick stays with its line when two read the same, or one is reworded', () => {
  const line = (id: string, text: string, done = false): NoteNode => ({
    id,
    type: 'check',
    runs: [{ text }],
    done,
  });
  // `line` outranks both the index, which points at `a`, and the text, which fits two lines in the
  // first case and none in the second.
  const tick = { type: 'NOTE_CHECK', id: 'n', index: 0, item: { text: 'Сыр', done: false }, line: 'b' };
  const ticked = (...document: NoteNode[]) => run(pairState(), save({ document }), tick).notes;
  expect(ticked(line('a', 'Сыр'), line('b', 'Сыр'))).toMatchObject([
    { document: [line('a', 'Сыр'), line('b', 'Сыр', true)] },
  ]);
  expect(ticked(line('a', 'Чай'), line('b', 'Сыр козий'))).toMatchObject([
    { document: [line('a', 'Чай'), line('b', 'Сыр козий', true)] },
  ]);
});

test('an empty note is announced once there is something in it', () => {
  const empty = run(pairState(), save({ title: '' }));
  expect([empty.messages, empty.notes[0]?.sharedOnce]).toEqual([[], false]);
  // The announcement comes with the first save that has text. As the title is blank, it reads
  // `Запись`, not the first line `a`.
  expect(run(empty, save({ title: '', text: 'a' })).messages).toMatchObject([{ text: 'Заметка: Запись' }]);
});

test('a note made private leaves the reports about it, and is not announced again', () => {
  const report = chatMessage({ id: 'report', from: 'system', eventKind: 'note', targetId: 'n' });
  const old = pairState({ notes: [note()], messages: [report, { ...report, id: 'other', targetId: 'x' }] });
  const hidden = run(old, save({ visibility: 'private' }));
  expect(hidden.messages.map(({ id }) => id)).toEqual(['other']);
  // The stored note had no `sharedOnce`, but it was shared before, so hiding it marks it as
  // announced and the save after this sends no message.
  expect(hidden.notes[0]).toMatchObject({ owner: 'me', sharedOnce: true });
  expect(hidden.pointHistory).toEqual([]);
  expect(run(hidden, save()).messages).toBe(hidden.messages);
});

test('a note that is hidden before the partner has read of it was never announced', () => {
  const hide = save({ text: 'Часы', visibility: 'private' });
  const byHand = { type: 'MESSAGE', message: chatMessage({ sharedNote: { sourceId: 'n', title: 'Часы' } }) };
  const shared = run(pairState(), save({ text: 'Часы' }), byHand);
  const idsIn = ({ messages }: PairState) => messages.map(({ id }) => id);
  const hidden = run(shared, hide);
  // Hiding takes back the automatic announcement alone; the message sent by hand, `m1`, stays
  // though it is about the same note.
  expect(idsIn(hidden)).toEqual(['m1']);
  expect(idsIn(run(hidden, save({ text: 'Часы' })))).toEqual(['m1', 'shared-note:n']);

  const read = { type: 'CHAT_READ', person: 'partner' };
  const seen = run(shared, { type: 'PERSON', person: 'partner' }, read, { type: 'PERSON', person: 'me' });
  // Once the partner has read the dialogue, the announcement stays.
  expect(idsIn(run(seen, hide))).toEqual(['shared-note:n', 'm1']);
});

test("nobody touches the other's private notes", () => {
  const link = { id: 'l', type: 'link', url: 'https://a.example/', title: '' } as const;
  const secret = note({
    visibility: 'private',
    owner: 'partner',
    document: [link, { id: 'c', type: 'check', runs: [{ text: 'a' }], done: false }],
  });
  const preview = { url: link.url, title: 'Рынок', preview: 'ready' };
  // The cases below pick from this list by place, so its order matters.
  const actions = [
    save(),
    { type: 'NOTE_CHECK', id: 'n', index: 0 },
    { type: 'NOTE_LINK_PREVIEW', id: 'n', nodeId: 'l', url: link.url, preview, person: 'me' },
    { type: 'NOTE_DELETE', id: 'n' },
  ];
  const written = run(pairState({ activePerson: 'partner' }), { type: 'NOTE_SAVE', note: secret });
  const state = run(written, { type: 'PERSON', person: 'me' });
  for (const action of actions) expect(run(state, action)).toBe(state);

  // A preview that somebody else asked for.
  expect(run(written, actions[2] as object)).toBe(written);
  // The owner's tick and preview go through, but neither moves `updatedAt`.
  const own = run(written, actions[1] as object, { ...actions[2], person: 'partner' });
  expect(own.notes[0]).toMatchObject({
    checks: [{ done: true }],
    document: [{ title: 'Рынок' }, {}],
    updatedAt: written.notes[0]?.updatedAt,
  });
  expect(run(own, actions[3] as object).notes).toEqual([]);
});

test('a note with broken fields is saved without them', () => {
  const blocks = [null, { id: 'a', type: 'text', text: 'Чай' }, { id: 'b', type: 'checklist', items: [5] }];
  // `document` is no list, so the content comes from `blocks`. There `null` and the checklist
  // without a usable item drop out, and the unknown owner gives way to the person who saves.
  const broken = { ...note(), text: 7, document: 'x', blocks, checks: {}, owner: 'cat', createdAt: null };
  const state = run(pairState(), { type: 'NOTE_SAVE', note: broken });
  expect(state.notes).toMatchObject([{ text: 'Чай', blocks: [{ id: 'a' }], owner: 'me' }]);
  for (const none of [undefined, { id: 'n' }, { ...note(), id: '' }]) {
    expect(run(state, { type: 'NOTE_SAVE', note: none })).toBe(state);
  }
});
