import type { NoteNode, NoteVersion } from '@/domain/records/notes';
import { inLinesOf, mergeNotes, noteBase } from './mergeNotes';
import { lineText } from './noteDocument';

/** "a Хлеб": the id, then the text. "+" is a ticked line, "-" one that is not, "#" a heading. */
function node(text: string): NoteNode {
  const [, id = '', mark, line = ''] = /^(\S+) ([+#-])?(.*)$/.exec(text) ?? [];
  const runs = line ? [{ text: line }] : [];
  if (mark === '+' || mark === '-') return { id, type: 'check', runs, done: mark === '+' };
  return { id, type: mark === '#' ? 'heading' : 'paragraph', runs };
}

const version = (...[title = '', ...lines]: string[]): NoteVersion => ({ title, nodes: lines.map(node) });
const baseOf = ({ title, nodes }: NoteVersion) =>
  noteBase({ id: 'n', title, text: '', color: '', document: nodes });
const marks = { check: '-', heading: '#', paragraph: '', image: '', link: '' };
const read = ({ title, nodes }: NoteVersion) => [
  title,
  ...nodes.map((line) => (line.type === 'check' && line.done ? '+' : marks[line.type]) + lineText(line)),
];

const LIST = ['Купить', 'a -Хлеб', 'b -Чай'];

test.each([
  ['both add to the end: mine first', [...LIST, 'm -Мёд'], [...LIST, 't -Сыр'], '-Хлеб -Чай -Мёд -Сыр'],
  [
    'each changes a line of their own',
    ['Купить', 'a -Батон', 'b -Чай'],
    ['Купить', 'a -Хлеб', 'b -Кофе'],
    '-Батон -Кофе',
  ],
  [
    'one writes, the other ticks',
    ['Купить', 'a -Хлеб!', 'b -Чай'],
    ['Купить', 'a +Хлеб', 'b -Чай'],
    '+Хлеб! -Чай',
  ],
  [
    'the same line by both: twice',
    ['Купить', 'a -Батон', 'b -Чай'],
    ['Купить', 'a -Лаваш', 'b -Чай'],
    '-Батон -Лаваш -Чай',
  ],
  [
    'removed by one',
    ['Купить', 'b -Чай', 'm -Мёд'],
    ['Купить', 'a -Хлеб', 'b -Чай', 't -Сыр'],
    '-Чай -Мёд -Сыр',
  ],
  [
    'removed by one, written in by the other',
    ['Купить', 'b -Чай'],
    ['Купить', 'a -Батон', 'b -Чай'],
    '-Батон -Чай',
  ],
  ['written in here, removed there', ['Купить', 'a -Батон', 'b -Чай'], ['Купить', 'b -Чай'], '-Батон -Чай'],
  [
    'emptied here, written in there',
    ['Купить', 'a -', 'b -Чай'],
    ['Купить', 'a -Батон', 'b -Чай'],
    '-Батон -Чай',
  ],
  [
    'lines of both in between',
    ['Купить', 'a -Хлеб', 'm -Мёд', 'b -Чай'],
    ['Купить', 't -Сыр', 'a -Хлеб', 'u -Ром', 'b -Чай'],
    '-Сыр -Хлеб -Мёд -Ром -Чай',
  ],
  ['another kind of line', ['Купить', 'a #Хлеб', 'b -Чай'], ['Купить', 'a -Батон', 'b +Чай'], '#Батон +Чай'],
])('%s', (_, mine, theirs, lines) => {
  const merged = mergeNotes(baseOf(version(...LIST)), version(...mine), version(...theirs));
  expect(read(merged)).toEqual(['Купить', ...lines.split(' ')]);
  // The same merge once more, as when the server's reply was lost, changes nothing.
  expect(mergeNotes(baseOf(version(...LIST)), merged, version(...theirs))).toEqual(merged);
});

test('who has written nothing gets the other version as it is', () => {
  const [old, other] = [version(...LIST), version('Рынок', 'b +Чай', 'a -Хлеб')];
  expect(mergeNotes(baseOf(old), version(...LIST), other)).toBe(other);
  expect(mergeNotes(baseOf(old), other, old)).toBe(other);
  // A browser cuts a text into other runs than it was given.
  const cut = {
    ...old,
    nodes: old.nodes.map((line) => ({ ...line, runs: [...lineText(line)].map((text) => ({ text })) })),
  };
  expect(mergeNotes(baseOf(old), cut as NoteVersion, other)).toBe(other);
});

test('who goes on typing in a line that both write in stays in their own, and each line is there once', () => {
  let seed = 5;
  const roll = (sides: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % sides;
  };
  const lineOf = ({ nodes }: NoteVersion) =>
    nodes.map((line) => (line.id === 'l' ? lineText(line) : '')).join('');
  for (let round = 0; round < 500; round += 1) {
    let stored = version('', 'l Чай');
    const phones = ['м', 'ж'].map((letter) => ({ letter, basis: stored, written: stored }));
    type Phone = (typeof phones)[number];
    const take = (phone: Phone) => {
      const before = lineOf(phone.written);
      phone.written = mergeNotes(baseOf(phone.basis), phone.written, stored);
      phone.basis = inLinesOf(baseOf(phone.written), stored);
      // The caret is in this line, so what the other one has written there may only come after the writer's own text.
      expect(lineOf(phone.written).startsWith(before)).toBe(true);
    };
    const save = (phone: Phone) => {
      stored = mergeNotes(baseOf(phone.basis), phone.written, stored);
      phone.basis = phone.written;
    };
    const type = (phone: Phone) => {
      const longer = node(`l ${lineOf(phone.written)}${phone.letter}`);
      const nodes = phone.written.nodes.map((line) => (line.id === 'l' ? longer : line));
      phone.written = { ...phone.written, nodes };
    };
    for (let step = 0; step < 14; step += 1) [type, take, save][roll(3)]?.(phones[roll(2)] as Phone);
    for (const phone of [...phones, ...phones]) {
      take(phone);
      save(phone);
    }
    const lines = read(stored).slice(1);
    expect(
      lines.filter((line) => lines.some((other) => other !== line && other?.startsWith(`${line}`))),
    ).toEqual([]);
    expect([...new Set(lines)]).toEqual(lines);
    for (const { written } of phones) expect(lines).toContain(lineOf(written));
  }
});

test.each([
  ['Хлеб и сыр', 'Покупки', 'Покупки'],
  ['Покупки', 'Хлеб и сыр', 'Покупки'],
  ['Хлеб и сыр', 'Хлеб', 'Хлеб и сыр'],
])('a title that somebody has written beats one taken from the first line: %s, %s', (mine, theirs, title) => {
  const old = version('Хлеб', 'a Хлеб');
  const written = (name: string) => version(name, name === 'Хлеб и сыр' ? 'a Хлеб и сыр' : 'a Хлеб');
  const merged = mergeNotes(baseOf(old), written(mine), written(theirs));
  expect(read(merged)).toEqual([title, 'Хлеб и сыр']);
});

test('of two titles the second becomes the first line, and of two captions the second follows', () => {
  const photo = (caption: string): NoteNode => ({ id: 'p', type: 'image', imageKey: 'cabin', caption });
  const written = (title: string, caption: string): NoteVersion => ({ title, nodes: [photo(caption)] });
  const merged = mergeNotes(baseOf(written('Дом', '')), written('Дача', 'Мы'), written('Домик', 'Лето'));
  expect(merged).toMatchObject({
    title: 'Дача',
    nodes: [{ type: 'paragraph', runs: [{ text: 'Домик' }] }, photo('Мы / Лето')],
  });
});

// The server does this while everybody else waits. A request can bring so many lines, though no screen lets one write them.
test('very long versions take no longer for each line', () => {
  const long = (who: string): NoteVersion => ({
    title: '',
    nodes: Array.from({ length: 100_000 }, (_, line) => node(`${who}${line} Чай`)),
  });
  expect(mergeNotes(baseOf(version()), long('m'), long('t')).nodes).toHaveLength(200_000);
});
