/*
 * Follows wishes through their whole life in a pair state: saving, merging with the partner's
 * changes, announcing, deleting, and reading back from storage. Most tests run a chain of actions
 * and then look at what else moved along with the wish, such as messages, points, categories and
 * the board. `toBe` on a state means that the action must return the same object, not a copy.
 */
import type { PairState } from '@/domain/records/pairState';
import type { Wish } from '@/domain/records/wishes';
import type { WishAction } from '@/store/actions';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { restoreWishes } from './restoreWishes';
import { reduceWish } from './wishReducer';

/**
 * Months count from 0 here, so 2 is March, which gives the day '2026-03-10' expected below.
 */
const now = Date.UTC(2026, 2, 10, 12);
const LINK = 'https://shop.example/';

const wish = (fields: Partial<Wish> = {}): Wish => ({
  id: 'w',
  title: 'Чашка',
  subtitle: '',
  category: '',
  done: false,
  ...fields,
});
/**
 * `type` lets the same wish be sent as WISH_ADD, which doesn't touch a wish that exists already.
 */
const save = (fields: Partial<Wish> = {}, type = 'WISH_SAVE') => ({ type, wish: wish(fields), now });
const category = (name: unknown) => ({ type: 'WISH_CATEGORY_CREATE', name });

test('a save leaves what the partner has changed meanwhile, and both descriptions', () => {
  const old = wish({ description: 'Синяя', category: 'Дом' });
  const hers = { description: 'Синяя, большая', link: LINK, category: 'Кухня' };
  // This save has no `edit`, so it replaces the stored wish as a whole.
  const changed = run(pairState({ wishes: [old] }), save({ ...old, ...hers }));
  // `fields` names what was changed, and `words` holds the texts from which that change began.
  const edit = { fields: ['title', 'description'], words: { title: 'Чашка', description: 'Синяя' } };
  const his = wish({ ...old, title: 'Кружка', description: 'Синяя с котом' });
  // The link and category aren't in `fields`, so the partner's stay, although `his` still carries
  // the old category and no link. Both changed the description, so both versions are kept, one per
  // line.
  expect(run(changed, { type: 'WISH_SAVE', wish: his, edit, now }).wishes).toMatchObject([
    { title: 'Кружка', description: 'Синяя с котом\nСиняя, большая', link: LINK, category: 'Кухня' },
  ]);
});

test('a crop stays with the picture for which it was made', () => {
  const crop = (aspectRatio: number) => ({ scale: 1, x: 0, y: 0, aspectRatio });
  const old = wish({ imageUri: 'cat.jpg', imageCrop: crop(2) });
  const other = { imageUri: 'dog.jpg', imageCrop: crop(0.5) };
  // `before` is what the partner has changed in the stored wish meanwhile, `after` what this save
  // brings, and `fields` which parts of it count as changed.
  const edited = (before: Partial<Wish>, after: Partial<Wish>, ...fields: string[]) => {
    const state = pairState({ wishes: [{ ...old, ...before }] });
    return run(state, { ...save({ ...old, ...after }), edit: { fields, words: {} } }).wishes;
  };
  // The new crop was made for the cat, but the stored picture is now the dog, so the crop is
  // dropped.
  expect(edited(other, { imageCrop: crop(2.1) }, 'imageCrop')).toMatchObject([other]);
  // The other way round, a new picture brings its own crop and pushes out the one stored for the
  // old picture.
  expect(edited({ imageCrop: crop(2.1) }, other, 'imageUri')).toMatchObject([other]);
  expect(edited({ title: 'Кот' }, { imageCrop: crop(2.1) }, 'imageCrop')).toMatchObject([
    { title: 'Кот', imageCrop: crop(2.1) },
  ]);
  // The save carries the old crop of 2, but doesn't name it as changed, so the stored 2.1 wins.
  expect(edited({ imageCrop: crop(2.1) }, { title: 'Кот' }, 'title')).toMatchObject([
    { title: 'Кот', imageCrop: crop(2.1) },
  ]);
});

test('a new wish comes first, is announced and counts as a contribution', () => {
  const state = run(
    pairState({ wishes: [wish({ id: 'old' })] }),
    save({ title: ' Чашка ', subtitle: 'Синяя' }),
  );
  expect(state.wishes.map(({ id }) => id)).toEqual(['w', 'old']);
  expect(state.wishes[0]).toEqual({
    ...wish({ subtitle: 'Синяя' }),
    visibility: 'shared',
    owner: 'me',
    author: 'me',
    sharedOnce: true,
    createdAt: now,
    updatedAt: now,
    firstSharedAt: now,
    firstSharedDay: '2026-03-10',
  });
  // The id is made from the wish's id, which lets later code find this message again. The
  // description is taken from the subtitle here, since the wish has no other.
  expect(state.messages).toEqual([
    {
      id: 'shared-wish:w',
      from: 'me',
      text: 'Желание: Чашка',
      sharedWish: { sourceId: 'w', title: 'Чашка', description: 'Синяя' },
      createdAt: now,
      time: expect.stringMatching(/^\d\d:\d\d$/),
    },
  ]);
  expect(state.pointHistory).toMatchObject([{ amount: 3, label: 'Вклад в общее', createdAt: now }]);

  // Without a reward the wish is still saved and announced, but earns no points.
  const answer = reduceWish(pairState(), save({}, 'WISH_ADD') as WishAction, false);
  expect([answer.wishes.length, answer.messages.length, answer.activityPoints]).toEqual([1, 1, 0]);
});

test('either partner may change a wish, which is not announced again', () => {
  const first = run(pairState(), save(), { type: 'PERSON', person: 'partner' });
  // A save that differs only in its times is no change: the stored times are put in before
  // comparing, so neither `updatedAt` 5 nor the later `now` counts.
  expect(run(first, { ...save({ updatedAt: 5 }), now: now + 1 })).toBe(first);
  // The owner sent along is ignored, because a stored wish keeps its own.
  const changed = run(first, { ...save({ description: 'Синяя', owner: 'partner' }), now: now + 1 });
  expect(changed.wishes).toEqual([{ ...first.wishes[0], description: 'Синяя', updatedAt: now + 1 }]);
  // Still the 3 points of the first save: changing a wish earns nothing.
  expect([changed.messages, changed.activityPoints]).toEqual([first.messages, 3]);
  // Ticking a wish off leaves `updatedAt` alone.
  expect(run(changed, { type: 'WISH_TOGGLE', id: 'w' }).wishes[0]).toEqual({
    ...changed.wishes[0],
    done: true,
  });
});

test('a wish that one changes while the other deletes it comes back as that of whoever wished for it', () => {
  const deleted = run(pairState(), save(), { type: 'WISH_DELETE', id: 'w' });
  const edit = { fields: ['title'], words: { title: 'Чашка' } };
  // The deleted wish can no longer tell its owner, but the message that announced it is still
  // there, and its sender is 'me'. Without it, the wish would go to the partner, who is active
  // now.
  const back = run(deleted, { type: 'PERSON', person: 'partner' }, { ...save({ title: 'Кружка' }), edit });
  expect(back.wishes).toMatchObject([{ title: 'Кружка', owner: 'me', author: 'me' }]);
});

// Each action fails at a different check: among others an id that exists already, a blank title, a
// link that can't be read, a preview whose title is no text, and a category one character over the
// limit of 45.
test.each([
  save({}, 'WISH_ADD'),
  save({ title: ' ' }),
  save({ link: 'https://shop.example/a b' }),
  save({ link: 'shop' }),
  { type: 'WISH_SAVE' },
  // A wish that was saved without a change, after the partner had deleted it.
  { ...save({ id: 'gone' }), edit: { fields: [], words: {} } },
  { type: 'WISH_TOGGLE', id: 'x' },
  { type: 'WISH_DELETE' },
  { type: 'WISH_PREVIEW', id: 'w', url: LINK, preview: { url: LINK, title: 5, preview: 'ready' } },
  category('a'.repeat(46)),
  category(' ДОМ '),
  category(' \n'),
  category(7),
])('%j changes nothing', (action) => {
  // The partner's list holds 'Дом', so ' ДОМ ' is refused although it is the other person who
  // creates it.
  const state = pairState({ wishes: [wish()], wishCategories: { me: [], partner: ['Дом'] } });
  expect(run(state, action)).toBe(state);
});

test('a category is written as it was first', () => {
  const state = run(
    pairState({ wishes: [wish({ id: 'old', category: 'Наши места' })] }),
    category(' Для   дома '),
    save({ category: 'наши  МЕСТА' }),
    save({ id: 'b', category: 'для дома' }),
    save({ id: 'c', category: ' Кино  и сны' }),
  );
  // Only a category created on purpose enters the list. 'Кино и сны' came with a wish and is known
  // through that wish alone.
  expect(state.wishCategories).toEqual({ me: ['Для дома'], partner: [] });
  // New wishes go to the front, so this reads c, b, w, old. Case and extra spaces don't count in
  // finding a known category, and the spelling found first is used.
  expect(state.wishes.map((one) => one.category)).toEqual([
    'Кино и сны',
    'Для дома',
    'Наши места',
    'Наши места',
  ]);
});

test('a link brings a preview of its own, and with that a cover on the board', () => {
  const preview = {
    url: LINK,
    title: 'Магазин',
    imageUri: 'https://shop.example/a.png',
    preview: 'ready',
  } as const;
  const load = (fields: object = {}) => ({
    type: 'WISH_PREVIEW',
    id: 'w',
    url: LINK,
    preview: { ...preview, ...fields },
  });
  const place = { type: 'WISH_BOARD_PLACE', wishId: 'w', x: 0.5, y: 0.5 };
  // The order matters: only a wish with a cover can be placed, and here the cover comes with the
  // preview. The link is saved in its full form, with the closing slash, and the preview's address
  // must match that.
  const linked = run(pairState(), save({ link: ' https://shop.example ' }), load(), place);
  expect(linked.wishes[0]).toMatchObject({ link: LINK, linkPreview: preview, updatedAt: now });
  expect(linked.wishBoard).toHaveLength(1);
  expect(run(linked, load())).toBe(linked);

  const moved = run(linked, save({ link: 'https://other.example', linkPreview: preview }));
  // The save still carries the old preview, but its address isn't that of the new link. It is
  // dropped, and the cover goes with it, and so does its place on the board.
  expect([moved.wishes[0]?.linkPreview, moved.wishBoard]).toEqual([undefined, []]);
  // A blank link takes the link away, whereas text that can't be read as a link stops the whole
  // save.
  expect(run(linked, save({ link: ' ' })).wishes[0]?.link).toBeUndefined();
  // Loaded again, the page has no picture any more.
  expect(run(linked, load({ imageUri: undefined })).wishBoard).toEqual([]);
  expect(run(linked, { type: 'WISH_DELETE', id: 'w' })).toMatchObject({ wishes: [], wishBoard: [] });
});

test('messages that sum up wishes follow them', () => {
  const digest = chatMessage({ id: 'd', from: 'system', wishDigest: { author: 'me', day: '2026-03-10' } });
  const text = (state: PairState) => state.messages.find(({ id }) => id === 'd')?.text;
  const state = run(pairState({ messages: [digest] }), save(), save({ id: 'b' }));
  expect(text(state)).toBe('2 новых желания от: Аня.');
  // With no wishes left the text becomes empty, but the message itself stays; if it were gone,
  // `text` would give undefined.
  expect(text(run(state, { type: 'WISH_DELETE', id: 'w' }, { type: 'WISH_DELETE', id: 'b' }))).toBe('');
});

test('stored wishes are kept without their broken fields, each once', () => {
  const stored = [
    null,
    { id: 'w' },
    { id: 'w', title: 'Чашка', author: 'cat', owner: 'me', link: 5 },
    wish(),
  ];
  // The third entry is the first with both an id and a title, so it wins over the sound one after
  // it with the same id. Its author 'cat' is no person and is filled in from the owner; the link 5
  // is dropped.
  expect(restoreWishes(stored)).toEqual([
    { ...wish(), owner: 'me', author: 'me', visibility: 'shared', sharedOnce: true },
  ]);
});
