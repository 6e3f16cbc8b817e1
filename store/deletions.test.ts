/*
 * Checks that a deletion arriving late spares a record in which the partner has written something
 * its sender hadn't seen, and that it still removes everything else. `withSeen` stamps the
 * deletion with what the sending device knows, and the reducer then applies it to a state that has
 * moved on. A refused deletion returns the same state object; an accepted one leaves the list
 * empty.
 */
import { otherPerson } from '@/domain/pair/persons';
import type { PairState } from '@/domain/records/pairState';
import type { ActionOf, StoreAction } from './actions';
import { type Deletion, withSeen } from './deletions';
import { reducer } from './reducer';
import { pairState } from './testing/pairState';

const does = (state: PairState, ...actions: StoreAction[]) => actions.reduce(reducer, state);
/**
 * Runs the actions as the other person and then switches back, so that the result is the same
 * device's view with the partner's changes in it.
 */
const partnerDoes = (state: PairState, ...actions: StoreAction[]): PairState => ({
  ...does({ ...state, activePerson: otherPerson(state.activePerson) }, ...actions),
  activePerson: state.activePerson,
});

/**
 * The text doubles as the id of the line, so a text that is saved again keeps its line.
 */
const line = (id: string, text: string) => ({ id, type: 'paragraph' as const, runs: [{ text }] });
const note = (...texts: string[]): StoreAction => ({
  type: 'NOTE_SAVE',
  note: {
    id: 'x',
    title: 'Список',
    color: '#DCE5D3',
    text: '',
    document: texts.map((text) => line(text, text)),
  },
});
const wish = (description: string): StoreAction => ({
  type: 'WISH_SAVE',
  wish: { id: 'x', title: 'Палатка', subtitle: description, description, category: '', done: true },
});
const plan = (words: string): StoreAction => ({
  type: 'EVENT_SAVE',
  event: { id: 'x', title: 'Кино', date: '', isoDate: '2030-01-05', note: words },
});
const answer = (words: string): StoreAction => ({
  type: 'MOMENT_SAVE',
  source: { kind: 'wish', id: 'x' },
  answer: words,
  photos: [],
});
/**
 * Saving a moment sends no id, so the deletion has to name the one made from the source, here the
 * wish `x`.
 */
const momentId = 'saved-moment:["wish","x","",""]';

// Each row holds the list to look at, the actions that make the record, a later save with new
// words, and the deletion. The moment needs its wish first.
describe.each([
  ['a note', 'notes', [note('хлеб')], note('хлеб', 'молоко'), { type: 'NOTE_DELETE', id: 'x' }],
  ['a wish', 'wishes', [wish('лёгкая')], wish('лёгкая, на двоих'), { type: 'WISH_DELETE', id: 'x' }],
  ['a plan', 'sharedEvents', [plan('')], plan('Билеты у меня'), { type: 'EVENT_DELETE', id: 'x' }],
  [
    'a moment',
    'savedMoments',
    [wish('лёгкая'), answer('Звёзды')],
    answer('Комары'),
    { type: 'MOMENT_DELETE', id: momentId },
  ],
] satisfies [string, keyof PairState, StoreAction[], StoreAction, StoreAction][])(
  '%s',
  (_name, list, made, written, deletion) => {
    const known = does(pairState(), ...made);

    test('stays when the partner has written there since it was deleted', () => {
      // Nothing is waiting, so the stamp covers just the words in `known`. The partner's new
      // words, such as "молоко", have no hash in it.
      const late = withSeen(deletion, known, [], reducer);
      const later = partnerDoes(known, written);
      expect(does(later, late)).toBe(later);
      expect(does(known, late)[list]).toEqual([]);
    });

    test('goes with whatever its person has written, also when only some of that has arrived', () => {
      // For a note, "молоко" stands in the first waiting save and not in the second. The stamp
      // must collect the words after each save: with those of the final state alone, the deletion
      // would be refused where only the first save has arrived.
      const last = list === 'notes' ? note('сыр') : written;
      const late = withSeen(deletion, known, [written, last], reducer);
      expect(does(known, written, late)[list]).toEqual([]);
      expect(does(known, written, last, late)[list]).toEqual([]);
    });
  },
);

test('a wish stays when the partner has added a photo', () => {
  const pictured = (imageUri: string): StoreAction => {
    const save = wish('лёгкая') as ActionOf<'WISH_SAVE'>;
    return { ...save, wish: { ...save.wish, imageUri } };
  };
  const known = does(pairState(), wish('лёгкая'));
  const deletion: StoreAction = { type: 'WISH_DELETE', id: 'x' };
  const later = partnerDoes(known, pictured('https://example.org/a.jpg'));
  expect(does(later, withSeen(deletion, known, [], reducer))).toBe(later);
  // The person's own photo: the upload has changed its address, and the wish can be deleted all the same.
  const own = withSeen(deletion, known, [pictured('file:a.jpg')], reducer);
  // A photo is hashed by record and field, so the local file and the partner's web address give
  // the same mark.
  expect(does(later, own).wishes).toEqual([]);
});

test('an older version deletes a wish with words in a field that it lacks', () => {
  const known = does(pairState(), wish('лёгкая'));
  const { seen = [], ...deletion } = withSeen(
    { type: 'WISH_DELETE', id: 'x' },
    known,
    [],
    reducer,
  ) as Deletion;
  // Without the field's name in `seen`, the partner's description is ignored although its hash is
  // unknown.
  const older = { ...deletion, seen: seen.filter((mark) => mark !== 'description') };
  expect(does(partnerDoes(known, wish('на двоих')), older).wishes).toEqual([]);
});

test('a wish goes although the page behind its link has described it since', () => {
  const url = 'https://example.org/tent';
  const wishes = [{ id: 'x', title: 'Палатка', subtitle: '', link: url, category: '', done: false }];
  const known = pairState({ wishes });
  const late = withSeen({ type: 'WISH_DELETE', id: 'x' }, known, [], reducer);
  const preview = {
    url,
    title: 'Tent 2',
    description: 'На двоих',
    domain: 'example.org',
    preview: 'ready' as const,
  };
  const described = does(known, { type: 'WISH_PREVIEW', id: 'x', url, preview });
  // Makes sure that the preview really filled in the description. Otherwise the deletion would
  // succeed without testing anything.
  expect(described.wishes).toMatchObject([{ description: 'На двоих' }]);
  // The new description has no hash in the deletion, but it equals the text in the wish's link
  // preview and so doesn't count as written by anybody.
  expect(does(described, late).wishes).toEqual([]);
});
