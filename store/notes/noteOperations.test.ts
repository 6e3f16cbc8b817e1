/*
 * Checks the pure functions that clean, compare, tick, reorder, fill and share notes. Small
 * builders make a note in one of the forms it may have (a document, blocks, or a plain text with
 * checks), and several tests put more than one form through the same function to show that the
 * results agree. Where nothing should change, the tests compare with `toBe`, since the functions
 * then hand back the very object they were given.
 */
import type { LinkPreview } from '@/domain/base/common';
import type { Note, NoteBlock, NoteNode } from '@/domain/records/notes';
import {
  applyNoteLinkPreview,
  moveNoteBlock,
  normalizeNote,
  noteContentKey,
  noteMedia,
  noteShareText,
  toggleNoteCheck,
} from './noteOperations';

const URL = 'https://www.a.example/';

const note = (fields: Partial<Note> = {}): Note => ({
  id: 'n',
  title: '',
  color: '#ffffff',
  text: '',
  ...fields,
});
const paragraph = (...runs: object[]) =>
  note({ document: [{ id: 'p', type: 'paragraph', runs } as NoteNode] });
const checks = (...texts: string[]): NoteNode[] =>
  texts.map((text, index) => ({ id: String(index), type: 'check', runs: [{ text }], done: false }));
/**
 * The title is what `linkHost` makes of the address, so it counts as not chosen by a person and a
 * preview may replace it.
 */
const link = { id: 'l', type: 'link', url: URL, title: 'a.example' } as const;

test('an address alone was how older notes held a link; in a document it is text', () => {
  expect(normalizeNote(note({ text: ` ${URL} ` }))).toMatchObject({
    blocks: [{ id: 'n:text', type: 'link', url: URL, title: 'a.example', preview: 'unavailable' }],
    text: '',
    kind: 'note',
  });
  expect(normalizeNote(paragraph({ text: URL }))).toMatchObject({ blocks: [{ type: 'text' }], text: URL });
});

test('blank lines stay in documents, blank items and photos without a picture go', () => {
  expect(normalizeNote(paragraph())).toMatchObject({
    blocks: [{ id: 'p', type: 'text', text: '' }],
    text: '',
  });
  // Only `e` survives: `a` and the item of `b` are blank once trimmed, `c` has neither a usable
  // address nor an `imageKey`, and `linkURL` refuses the address of `d`.
  const blocks: NoteBlock[] = [
    { id: 'a', type: 'text', text: ' ' },
    { id: 'b', type: 'checklist', items: [{ id: '1', text: ' ', done: true }] },
    { id: 'c', type: 'image', caption: 'Мы', uri: 'content:1' },
    { id: 'd', type: 'link', url: 'ftp://a.example', title: 'a' },
    { id: 'e', type: 'link', url: URL, title: ' ' },
  ];
  // `blocks` win over `checks`, so the old check is dropped, and `kind` is worked out anew from
  // what is left.
  const normal = normalizeNote(note({ blocks, checks: [{ text: 'Старое', done: false }], kind: 'list' }));
  expect(normal.blocks).toEqual([{ id: 'e', type: 'link', url: URL, title: 'www.a.example' }]);
  expect([normal.checks, normal.kind]).toEqual([undefined, 'note']);
});

test('the content key tells what a person would notice', () => {
  const key = noteContentKey(paragraph({ text: 'a' }));
  expect(noteContentKey({ ...paragraph({ text: 'a' }, { text: '' }), visibility: 'shared' })).toBe(key);
  // The plain text becomes the line `n:text:0` while the document has `p`, so the ids of lines
  // can't be part of the key.
  expect(noteContentKey(note({ text: 'a' }))).toBe(key);
  for (const other of [
    paragraph({ text: 'a', bold: true }),
    { ...paragraph({ text: 'a' }), visibility: 'private' as const },
    { ...paragraph({ text: 'a' }), color: '#000000' },
    note({ document: checks('a') }),
  ]) {
    expect(noteContentKey(other)).not.toBe(key);
  }
});

describe('ticking counts written items alone', () => {
  const items = [' ', 'a', 'b'].map((text, index) => ({ id: String(index), text, done: false }));
  test.each([
    ['a document', normalizeNote(note({ document: checks(' ', 'a', 'b') }))],
    [
      'unclean blocks',
      { ...note({ blocks: [{ id: 'c', type: 'checklist', items }] }), checks: items.slice(1) },
    ],
    ['checks', note({ checks: items.slice(1) })],
  ] as [string, Note][])('in %s', (_, list) => {
    // Index 1 means `b`, the third item, as the blank one has no entry in `checks`.
    const ticked = toggleNoteCheck(list, 1);
    expect(ticked.checks).toMatchObject([
      { text: 'a', done: false },
      { text: 'b', done: true },
    ]);
    expect(normalizeNote(ticked).checks).toEqual(normalizeNote({ ...ticked, id: 'other' }).checks);
    expect(toggleNoteCheck(list, 2)).toBe(list);
    // On an array `checks['length']` is 2, which is truthy, so only the test for an integer stops
    // this index.
    expect(toggleNoteCheck(list, 'length' as never)).toBe(list);
  });
});

test('blocks change places within the list', () => {
  const blocks = ['a', 'b', 'c'].map((id): NoteBlock => ({ id, type: 'text', text: id }));
  // The two blocks swap and `b` stays in the middle; a shift would give `c`, `a`, `b`.
  expect(moveNoteBlock(blocks, 'c', -2).map(({ id }) => id)).toEqual(['c', 'b', 'a']);
  expect(moveNoteBlock(blocks, 'a', -1)).toBe(blocks);
  // An unknown id is found at -1, and -1 + 1 points at a real block, so the lookup must fail on
  // the moved block itself.
  expect(moveNoteBlock(blocks, 'x', 1)).toBe(blocks);
});

describe('a loaded preview', () => {
  const preview: LinkPreview = {
    url: URL,
    title: 'Рынок',
    description: 'У реки',
    imageUri: 'https://a.example/b.png',
    preview: 'ready',
  };
  const { url: _, ...loaded } = preview;
  const apply = (written: Note, fields: Partial<LinkPreview> = {}) =>
    applyNoteLinkPreview(written, 'l', URL, { ...preview, ...fields });

  test.each([
    ['a document', note({ document: [link] })],
    ['blocks', note({ blocks: [link] })],
  ])('fills a link in %s once', (_, written) => {
    const filled = apply(written);
    expect(noteMedia(filled)).toEqual([{ ...link, ...loaded }]);
    expect(apply(filled)).toBe(filled);
    expect(apply(written, { preview: 'unavailable' })).toBe(written);
    expect(apply(written, { url: 'https://b.example/' })).toBe(written);
    expect(applyNoteLinkPreview(written, 'x', URL, preview)).toBe(written);
  });

  test('leaves what the person wrote or chose', () => {
    // A title other than the host, a description and an `imageKey` each keep the preview's value
    // out, so only the state changes to `ready`.
    const own = { ...link, title: 'Сюда', description: 'В субботу', imageKey: 'city' };
    expect(noteMedia(apply(note({ document: [own] })))).toEqual([{ ...own, preview: 'ready' }]);
  });
});

test('a note is shared as plain text', () => {
  const written = note({
    title: 'Поход',
    document: [
      { id: 'a', type: 'check', runs: [{ text: 'Плед' }], done: true },
      { id: 'b', type: 'check', runs: [{ text: 'Чай' }], done: false },
      { id: 'c', type: 'image', caption: '', imageKey: 'nature' },
      { id: 'd', type: 'image', caption: 'Мы', imageKey: 'nature' },
      { ...link, description: '' },
    ],
  });
  // Adjacent checks share one checklist, hence a single line break between them and blank lines
  // between blocks.
  expect(noteShareText(written)).toBe(
    `Поход\n\n☑ Плед\n☐ Чай\n\nФото в записи\n\nФото: Мы\n\na.example\n${URL}`,
  );
  expect(noteShareText(paragraph()).trim()).toBe('');
  const untitled = {
    ...paragraph(),
    title: 'Хлеб',
    document: undefined,
    blocks: [{ id: 'a', type: 'text' as const, text: 'Хлеб\nМолоко' }],
  };
  expect(noteShareText(untitled)).toBe('Хлеб\nМолоко');
});
