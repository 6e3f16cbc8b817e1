import type { Note, NoteNode } from '@/domain/records/notes';
import {
  cleanNoteNodes,
  documentBlocks,
  documentNote,
  legacyNodes,
  NOTE_NODE_LIMIT,
  NOTE_RUN_LIMIT,
} from './noteDocument';
import { normalizeNote, noteContentKey } from './noteOperations';

const line = (id: string, text = id): NoteNode => ({ id, type: 'paragraph', runs: [{ text }] });
const check = (id: string, text = id, done = false): NoteNode => ({
  id,
  type: 'check',
  runs: [{ text }],
  done,
});
const link = (fields: object = {}) => ({ id: 'l', type: 'link', url: 'https://www.a.example/b/', ...fields });
const note = (fields: Partial<Note> = {}): Note => ({
  id: 'note-1',
  title: 'Планы',
  color: '#ffffff',
  text: '',
  ...fields,
});

describe('a document', () => {
  const run = (fields: object) => [{ id: 'p', type: 'paragraph', runs: [fields] }];

  test.each([
    ['no list', { length: 1 }, []],
    ['strangers', [null, 5, { type: 'paragraph' }, { id: 'x', type: 'table' }, { id: 1, type: 'check' }], []],
    [
      'lines without runs',
      [{ id: 'p', type: 'heading', runs: 'a', more: 1 }],
      [{ id: 'p', type: 'heading', runs: [] }],
    ],
    ['styles', run({ text: 'a', bold: 1, italic: false, size: 9 }), run({ text: 'a', bold: true })],
    ['long runs', run({ text: 'a'.repeat(NOTE_RUN_LIMIT + 1) }), run({ text: 'a'.repeat(NOTE_RUN_LIMIT) })],
    [
      'half an emoji',
      run({ text: `${'a'.repeat(NOTE_RUN_LIMIT - 1)}😀` }),
      run({ text: 'a'.repeat(NOTE_RUN_LIMIT - 1) }),
    ],
    [
      'a photo from elsewhere on the phone',
      [{ id: 'i', type: 'image', uri: 'file:///etc/passwd', imageKey: '' }],
      [],
    ],
    [
      'a built-in photo',
      [{ id: 'i', type: 'image', uri: 'content:1', imageKey: 'nature' }],
      [{ id: 'i', type: 'image', caption: '', imageKey: 'nature' }],
    ],
    ['links of other kinds', [link({ url: 'ftp://a.example' }), link({ url: 7 })], []],
    [
      'a bare link',
      [link({ url: 'www.a.example', title: ' ', description: '', imageUri: '../c.png', preview: 'loading' })],
      [
        {
          ...link({ url: 'https://www.a.example/' }),
          title: 'a.example',
          description: '',
          imageUri: 'https://www.a.example/c.png',
        },
      ],
    ],
    [
      'a title that is blank once cut',
      [link({ title: `${' '.repeat(180)}a` })],
      [link({ title: 'a.example' })],
    ],
  ])('is cleaned of %s', (_, nodes, clean) => {
    expect(cleanNoteNodes(nodes)).toEqual(clean);
  });

  test('holds 500 nodes, and broken ones make no room', () => {
    const nodes = Array.from({ length: NOTE_NODE_LIMIT + 100 }, (_, index) => line(String(index)));
    expect(cleanNoteNodes(nodes)).toEqual(nodes.slice(0, NOTE_NODE_LIMIT));
    expect(cleanNoteNodes([...Array(NOTE_NODE_LIMIT), line('a')])).toEqual([]);
  });

  test('groups its lines into blocks', () => {
    const image: NoteNode = { id: 'i', type: 'image', caption: '', imageKey: 'nature' };
    const heading: NoteNode = { id: 'b', type: 'heading', runs: [{ text: 'b', bold: true }, { text: '!' }] };
    expect(documentBlocks([line('a'), heading, check('c'), check('d', 'd', true), image, line('e')])).toEqual(
      [
        { id: 'a', type: 'text', text: 'a\nb!' },
        {
          id: 'c',
          type: 'checklist',
          items: [
            { id: 'c', text: 'c', done: false },
            { id: 'd', text: 'd', done: true },
          ],
        },
        image,
        { id: 'e', type: 'text', text: 'e' },
      ],
    );
  });
});

test('the oldest notes become one line a node, with ids that stay the same', () => {
  const old = note({ text: 'Хлеб\n\nСыр', checks: [{ text: 'Соль', done: true }] });
  expect(legacyNodes(old)).toEqual([
    line('note-1:text:0', 'Хлеб'),
    line('note-1:text:1', ''),
    line('note-1:text:2', 'Сыр'),
    check('note-1:item:0', 'Соль', true),
  ]);
  expect(legacyNodes({ ...old, blocks: [] })).toEqual([]);
  expect(legacyNodes({ ...old, document: [] })).toEqual([]);
});

test.each([
  [' Сыр ', [line('a')], 'Сыр'],
  [' ', [link(), line('b', ' '), check('c', ' Хлеб ')], 'Хлеб'],
  ['', [link({ title: 'Рынок' })], 'Рынок'],
  ['', [], 'Запись'],
  ['а'.repeat(100), [], 'а'.repeat(80)],
  [`${'а'.repeat(79)} б`, [], 'а'.repeat(79)],
  ['', [link({ title: 'а'.repeat(100) })], 'а'.repeat(80)],
])('a note titled %j with %j is called %j, and stays so', (title, nodes, expected) => {
  const written = documentNote(note(), { title, nodes });
  expect(written.title).toBe(expected);
  expect(documentNote(written, { title: written.title, nodes }).title).toBe(expected);
});

describe('notes of all generations', () => {
  const checks = [
    { text: ' Хлеб ', done: true },
    { text: ' ', done: false },
    { text: 'Сыр', done: false },
  ];
  const items = checks.map((item, index) => ({ id: String(index), ...item }));
  const photo = { id: 'i', type: 'image', caption: ' Мы ', uri: 'brenta-file:remote/a/b.jpg' } as const;
  const notes: [string, Note][] = [
    ['text and checks', note({ text: ' Купить:\n\n- всё ', checks })],
    ['an address alone', note({ text: ' www.a.example ' })],
    [
      'blocks',
      note({
        blocks: [
          { id: 'a', type: 'text', text: 'https://www.a.example' },
          { id: 'b', type: 'text', text: ' Купить:\n\n- всё' },
          { id: 'c', type: 'checklist', items },
          photo,
          {
            id: 'd',
            type: 'link',
            url: 'www.b.example',
            title: ' ',
            description: ' Рынок ',
            imageUri: '/c.png',
          },
          { id: 'e', type: 'checklist', items: [{ id: 'f', text: '\n', done: true }] },
        ],
      }),
    ],
    [
      'a document',
      note({
        text: 'Старое',
        document: [
          line('a', ' Купить: '),
          line('b', ''),
          { id: 'c', type: 'heading', runs: [{ text: 'Всё', bold: true }, { text: '' }] },
          ...items.map(({ id, text, done }) => check(id, text, done)),
          photo,
          ...cleanNoteNodes([link({ description: ' ', preview: 'ready' })]),
          line('d', 'https://www.a.example'),
        ],
      }),
    ],
  ];

  test.each(notes)('%s: normalising again changes nothing, nor does storing', (_, written) => {
    const normal = normalizeNote(written);
    expect(normalizeNote(normal)).toBe(normal);
    expect(noteContentKey(written)).toBe(noteContentKey(normal));
    const stored = JSON.parse(JSON.stringify(normal));
    expect(normalizeNote(stored)).toBe(stored);
  });

  test.each(notes)('%s: opening the note in the editor loses nothing', (_, written) => {
    const normal = normalizeNote(written);
    const edited = normalizeNote(documentNote(normal, { title: normal.title, nodes: legacyNodes(normal) }));
    expect(noteContentKey(edited)).toBe(noteContentKey(normal));
    expect([edited.text, edited.checks, edited.kind]).toEqual([normal.text, normal.checks, normal.kind]);
  });
});
