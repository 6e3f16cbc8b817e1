/*
 * Checks the rules for wishes: who their author is, how categories merge, which cover and
 * description show, what a loaded link preview may change and where a digest message leads. Small
 * factories build a wish and a preview, and each test overrides just the fields it is about. Where
 * a function must leave a wish alone, `toBe` demands the very same object and not an equal copy.
 */
import type { LinkPreview } from '@/domain/base/common';
import type { Wish } from '@/domain/records/wishes';
import {
  applyWishPreview,
  categoryName,
  digestWishes,
  normalizeSharedWish,
  wishAuthorName,
  wishCategories,
  wishCover,
  wishDescription,
  wishDigestTarget,
  wishDigestText,
} from './wishes';

/**
 * Written the way `linkURL` returns it, with the closing slash, because a preview counts only if
 * its `url` equals the wish's normalized link exactly.
 */
const LINK = 'https://shop.example/';

/**
 * Has no author, owner, visibility or link by default, like a wish stored long ago.
 */
const wish = (more: Partial<Wish> = {}): Wish => ({
  id: 'wish',
  title: 'Чашка',
  subtitle: '',
  category: '',
  done: false,
  ...more,
});

const preview = (more: Partial<LinkPreview> = {}): LinkPreview => ({
  url: LINK,
  title: 'Магазин',
  preview: 'ready',
  ...more,
});

test('gives old wishes the same author on every device', () => {
  // With neither author nor owner, the id's hash alone decides, so two devices agree without
  // talking to each other.
  const authors = ['wish-1', 'wish-2', 'wish-10'].map((id) => normalizeSharedWish(wish({ id })));
  expect(authors.map(({ author, owner }) => [author, owner])).toEqual([
    ['me', 'me'],
    ['partner', 'partner'],
    ['me', 'me'],
  ]);
  // The hash would give `wish-1` to "me", but a stored owner goes before it.
  const owned = normalizeSharedWish(wish({ id: 'wish-1', owner: 'partner', visibility: 'private' }));
  expect(owned).toMatchObject({
    author: 'partner',
    owner: 'partner',
    visibility: 'shared',
    sharedOnce: true,
  });
  expect(normalizeSharedWish(owned)).toBe(owned);
});

test('takes categories that differ in case or spaces for one', () => {
  expect(categoryName(' Наши \u00a0 места\n')).toBe('Наши места');
  // The empty name is dropped, and the three spellings of "Кино" share one key. The last two names
  // look alike but differ in code points until NFC joins the letter and its breve. Sorting by
  // Russian rules puts "Еда" before "Ёлки"; by code point it would be the reverse.
  const written = ['Ёлки', ' Кино', 'кино', 'КИНО ', '', 'Еда', 'Кои\u0306', 'Ко\u0439'];
  expect(wishCategories(written.map((category) => ({ category })))).toEqual(['Еда', 'Ёлки', 'Кино', 'Кой']);
});

test('shows a cover of its own before that of its link, and none of an earlier link', () => {
  const linked = wish({
    link: 'HTTPS://shop.example',
    linkPreview: preview({ imageUri: 'https://a.example/1' }),
  });
  // The link is typed differently from the preview's `url`, so this passes only because the link
  // is normalized before comparing.
  expect(wishCover(linked)).toEqual({ uri: 'https://a.example/1' });
  expect(wishCover({ ...linked, imageKey: 'book' })).toEqual({ imageKey: 'book' });
  expect(wishCover({ ...linked, imageKey: 'book', imageUri: 'file:///a' })).toEqual({ uri: 'file:///a' });
  expect(wishCover({ ...linked, link: 'https://other.example' })).toBeNull();
  expect(wishCover({ ...linked, link: undefined })).toBeNull();
});

test('reads the author of an old wish out of its subtitle', () => {
  const state = { activePerson: 'me' as const, selfName: 'Аня', partnerName: 'Петя' };
  const old = wish({ subtitle: 'добавлено: Маша ' });
  expect([wishDescription(old), wishAuthorName(state, old)]).toEqual(['', 'Маша']);
  expect(wishAuthorName(state, { ...old, owner: 'partner' })).toBe('Петя');
  // The pattern's dot doesn't match a line break, so a subtitle of two lines remains a description
  // even if it starts like an author note.
  const twoLines = wish({ subtitle: 'Добавлено: вчера\nВ магазине у дома' });
  expect([wishDescription(twoLines), wishAuthorName(state, twoLines)]).toEqual([
    twoLines.subtitle,
    undefined,
  ]);
  // An empty description was set on purpose and must not fall back to the subtitle.
  expect(wishDescription({ ...twoLines, description: '' })).toBe('');
});

describe('a loaded link preview', () => {
  const linked = wish({ title: ' ', link: LINK });

  test('fills in only what the person left empty, without half an emoji', () => {
    // The title has 101 UTF-16 units, 99 letters and an emoji of two. A plain cut at 100 would
    // split the emoji, so 99 letters remain.
    const loaded = preview({ title: `${'я'.repeat(99)}😀`, description: 'Всё для чая' });
    expect(applyWishPreview(linked, LINK, loaded)).toEqual({
      ...linked,
      title: 'я'.repeat(99),
      description: 'Всё для чая',
      subtitle: 'Всё для чая',
      linkPreview: loaded,
    });
    const written = wish({ link: LINK, description: 'Синяя' });
    expect(applyWishPreview(written, LINK, loaded)).toEqual({ ...written, linkPreview: loaded });
  });

  test('never replaces a good one by a failed one, nor one of another link', () => {
    const failed = preview({ preview: 'unavailable' });
    // A failed preview is stored if there is no good one yet, but its title isn't taken over: the
    // blank one stays.
    expect(applyWishPreview(linked, LINK, failed)).toEqual({ ...linked, linkPreview: failed });
    const good = { ...linked, linkPreview: preview() };
    expect(applyWishPreview(good, LINK, failed)).toBe(good);
    expect(applyWishPreview(good, 'https://other.example/', preview())).toBe(good);
    expect(applyWishPreview(good, LINK, preview({ url: 'https://other.example/' }))).toBe(good);
  });
});

test('a digest leads to the wishes that are left of it', () => {
  const shared = { author: 'partner', firstSharedDay: '2024-02-14' } as const;
  const state = {
    activePerson: 'me' as const,
    selfName: 'Аня',
    partnerName: 'Петя',
    wishes: [
      wish({ id: 'a', ...shared }),
      wish({ id: 'b', ...shared }),
      wish({ id: 'c', ...shared, author: 'me' }),
      wish({ id: 'd', ...shared, firstSharedDay: '2024-02-15' }),
    ],
  };
  const day = { author: 'partner', day: '2024-02-14' } as const;
  const target = (wishIds?: string[]) =>
    wishDigestTarget(state, { id: 'message', wishDigest: wishIds ? { ...day, wishIds } : day });

  expect(digestWishes(state, day).map(({ id }) => id)).toEqual(['a', 'b']);
  expect(wishDigestText(state, day)).toBe('2 новых желания от: Петя.');
  expect(target()).toEqual({ kind: 'wish-day', id: 'message', wishAuthor: 'partner', wishDay: '2024-02-14' });
  // The ids come back in the order of the stored wishes, not of the message, and without those
  // that are gone.
  expect(target(['b', 'gone', 'a'])).toMatchObject({ kind: 'wish-day', wishIds: ['a', 'b'] });
  expect(target(['b', 'gone'])).toEqual({ kind: 'wish', id: 'b' });
  expect(target(['gone'])).toBeNull();
  // An empty id list still narrows the digest, to no wishes at all. Leaving the list out means all
  // wishes of that author and day.
  expect(wishDigestText(state, { ...day, wishIds: [] })).toBe('');
  expect(wishDigestTarget(state, { id: 'message' })).toBeNull();
});
