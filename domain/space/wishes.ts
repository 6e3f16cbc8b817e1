import type { LinkPreview } from '@/domain/base/common';
import { hashCharacters } from '@/domain/base/hash';
import { sameContent } from '@/domain/base/sameContent';
import { voice } from '@/domain/dialogue/dialogueTexts';
import { cutText } from '@/domain/language/cutText';
import { linkURL } from '@/domain/links/linkPreview';
import { memberName } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';
import type { Wish, WishDigest } from '@/domain/records/wishes';

/** What opens from a message about new wishes: a single wish, or all those that the message announced. */
export type WishTarget =
  | { kind: 'wish'; id: string }
  | { kind: 'wish-day'; id: string; wishAuthor: Person; wishDay: DayStamp; wishIds?: string[] };

/** Wishes stored long ago may be private or belong to nobody. Every device must give them the same author. */
export function normalizeSharedWish(wish: Wish): Wish {
  if (wish.visibility === 'shared' && wish.author && wish.owner && wish.sharedOnce) return wish;
  const hash = hashCharacters(wish.id);
  const drawn: Person = (hash ^ (hash >>> 16)) & 1 ? 'me' : 'partner';
  const author = wish.author || wish.owner || drawn;
  return { ...wish, visibility: 'shared', author, owner: wish.owner || author, sharedOnce: true };
}

// --- Categories of wishes

export function categoryName(text: string): string {
  return text.normalize('NFC').trim().replace(/\s+/g, ' ');
}

/** The same for "Книги" and " книги ", which are one category. */
export function categoryKey(text: string): string {
  return categoryName(text).toLowerCase();
}

/** Each category once, as it was written first. */
export function distinctCategories(names: string[]): string[] {
  const byKey = new Map<string, string>();
  for (const name of names) {
    const key = categoryKey(name);
    if (key && !byKey.has(key)) byKey.set(key, categoryName(name));
  }
  return [...byKey.values()];
}

export function wishCategories(wishes: Pick<Wish, 'category'>[]): string[] {
  return distinctCategories(wishes.map((wish) => wish.category)).sort((a, b) => a.localeCompare(b, 'ru'));
}

// --- The picture, description and author that a wish shows

const wishLink = (wish: Pick<Wish, 'link'>) => linkURL(wish.link ?? '');

export function wishCover(
  wish: Pick<Wish, 'imageUri' | 'imageKey' | 'link' | 'linkPreview'>,
): { uri: string } | { imageKey: string } | null {
  if (wish.imageUri) return { uri: wish.imageUri };
  if (wish.imageKey) return { imageKey: wish.imageKey };
  // The preview may still be that of an earlier link.
  const { linkPreview } = wish;
  return linkPreview?.imageUri && linkPreview.url === wishLink(wish) ? { uri: linkPreview.imageUri } : null;
}

type Pictured = Parameters<typeof wishCover>[0] & Pick<Wish, 'imageCrop'>;

/** The crop for a wish merged from two versions. It has to come from the version whose picture the wish now has. */
export function mergedCrop(merged: Pictured, mine: Pictured, theirs: Pictured): Wish['imageCrop'] {
  const cover = wishCover(merged);
  const isMine = sameContent(cover, wishCover(mine));
  if (isMine && sameContent(cover, wishCover(theirs))) return merged.imageCrop;
  return (isMine ? mine : theirs).imageCrop;
}

/** Older wishes name their author in place of a description. */
function authorInSubtitle(wish: Pick<Wish, 'subtitle'>): string | undefined {
  return /^добавлено:(.+)$/i.exec(wish.subtitle.trim())?.[1]?.trim();
}

export function wishDescription(wish: Pick<Wish, 'description' | 'subtitle'>): string {
  return wish.description ?? (authorInSubtitle(wish) ? '' : wish.subtitle);
}

export function wishAuthorName(
  state: Pick<PairState, 'activePerson' | 'selfName' | 'partnerName'>,
  wish: Pick<Wish, 'author' | 'owner' | 'subtitle'>,
): string | undefined {
  const person = wish.author || wish.owner;
  return person ? memberName(state, person) : authorInSubtitle(wish);
}

/** Adds what the page at `url` says about itself. The person's own title and description stay. */
export function applyWishPreview(wish: Wish, url: string, preview: LinkPreview): Wish {
  if (wishLink(wish) !== url || preview.url !== url) return wish;
  const known = wish.linkPreview;
  if (preview.preview === 'unavailable' && known?.preview === 'ready' && known.url === url) return wish;

  const next: Wish = { ...wish, linkPreview: preview };
  if (!wish.title.trim() && preview.preview === 'ready') next.title = cutText(preview.title, 100);
  if (!wishDescription(wish).trim() && preview.description) {
    next.description = preview.description;
    next.subtitle = preview.description;
  }
  return next;
}

// --- Digests: messages that announce the new wishes of one author and day

export function digestWishes(state: Pick<PairState, 'wishes'>, digest: WishDigest): Wish[] {
  return state.wishes.filter(
    (wish) =>
      wish.author === digest.author &&
      wish.firstSharedDay === digest.day &&
      (!digest.wishIds || digest.wishIds.includes(wish.id)),
  );
}

export function wishDigestText(
  state: Pick<PairState, 'wishes' | 'activePerson' | 'selfName' | 'partnerName'>,
  digest: WishDigest,
): string {
  const count = digestWishes(state, digest).length;
  return count ? voice.newWishes(memberName(state, digest.author), count) : '';
}

export function wishDigestTarget(
  state: Pick<PairState, 'wishes'>,
  message: Pick<ChatMessage, 'id' | 'wishDigest'>,
): WishTarget | null {
  const digest = message.wishDigest;
  const wishes = digest ? digestWishes(state, digest) : [];
  const [first] = wishes;
  if (!digest || !first) return null;
  if (wishes.length === 1) return { kind: 'wish', id: first.id };
  return {
    kind: 'wish-day',
    id: message.id,
    wishAuthor: digest.author,
    wishDay: digest.day,
    ...(digest.wishIds && { wishIds: wishes.map((wish) => wish.id) }),
  };
}
