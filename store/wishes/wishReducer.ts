import { serverNow } from '@/domain/base/clocks';
import { type Edit, isEdit, isIdleEdit, withEdit } from '@/domain/base/edits';
import { dayStamp, localClock } from '@/domain/base/localTime';
import { sameContent } from '@/domain/base/sameContent';
import { isPerson, isText } from '@/domain/base/shapes';
import {
  messageOf,
  placeOfMessage,
  unsettledMessages,
  withMessage,
  withMessageAt,
} from '@/domain/dialogue/messages';
import { linkURL } from '@/domain/links/linkPreview';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import type { Wish } from '@/domain/records/wishes';
import {
  applyWishPreview,
  categoryKey,
  categoryName,
  distinctCategories,
  mergedCrop,
  wishCategories,
  wishDescription,
  wishDigestText,
} from '@/domain/space/wishes';
import type { ActionOf, WishAction } from '@/store/actions';
import { isLinkPreview } from '@/store/dialogue/storedMessages';
import { rewardContribution } from '@/store/rewards/contribution';
import { restoreWish } from './restoreWishes';
import { restoreWishBoard } from './wishBoard';

const CATEGORY_LIMIT = 45;

/**
 * Wishes belong to both: either partner may change any of them.
 *
 * @param reward false for an answer that is saved as a wish, since the answer itself is paid
 */
export function reduceWish(state: PairState, action: WishAction, reward = true): PairState {
  switch (action.type) {
    case 'WISH_ADD':
    case 'WISH_SAVE':
      return saveWish(state, action, reward);
    case 'WISH_CATEGORY_CREATE':
      return createCategory(state, action.name);
    case 'WISH_PREVIEW':
    case 'WISH_TOGGLE':
    case 'WISH_DELETE': {
      const wish = state.wishes.find(({ id }) => id === action.id);
      if (!wish) return state;
      if (action.type === 'WISH_PREVIEW') return addPreview(state, wish, action);
      if (action.type === 'WISH_TOGGLE' && action.on === wish.done) return state;
      const wishes =
        action.type === 'WISH_DELETE'
          ? state.wishes.filter((other) => other !== wish)
          : replaceWish(state.wishes, wish, { ...wish, done: !wish.done });
      return recountDigests(withWishes(state, wishes));
    }
    default:
      action satisfies never;
      return state;
  }
}

const replaceWish = (wishes: Wish[], wish: Wish, next: Wish) =>
  wishes.map((other) => (other === wish ? next : other));

/** A wish that is gone or has lost its cover leaves the board. */
function withWishes(state: PairState, wishes: Wish[]): PairState {
  const wishBoard = restoreWishBoard(state.wishBoard, wishes);
  return {
    ...state,
    wishes,
    wishBoard: sameContent(state.wishBoard, wishBoard) ? state.wishBoard : wishBoard,
  };
}

/** Brings the messages up to date that sum up the new wishes of a day. */
function recountDigests(state: PairState): PairState {
  let next = state;
  for (const message of unsettledMessages(state)) {
    const text = message.wishDigest && wishDigestText(state, message.wishDigest);
    if (text === undefined || text === message.text) continue;
    next = withMessageAt(next, placeOfMessage(next, message.id), { ...message, text });
  }
  return next;
}

// --- Saving wishes, and announcing new ones

function saveWish(state: PairState, action: ActionOf<'WISH_ADD' | 'WISH_SAVE'>, reward: boolean): PairState {
  const { now = serverNow() } = action;
  const received = restoreWish(action.wish);
  if (!received?.title.trim()) return state;
  const stored = state.wishes.find(({ id }) => id === received.id);
  if (!stored && 'edit' in action && isIdleEdit(action.edit)) return state;
  const given =
    stored && 'edit' in action && isEdit(action.edit) ? edited(stored, received, action.edit) : received;
  if (stored && action.type === 'WISH_ADD') return state;
  const link = linkURL(given.link ?? '');
  if (!link && given.link?.trim()) return state;

  // If the partner has just deleted the wish, this save brings it back, and it keeps its first owner.
  const wisher = stored?.owner ?? firstWisher(state, given.id) ?? state.activePerson;
  const saved: Wish = {
    ...given,
    title: given.title.trim(),
    category: knownCategory(state, given.category),
    link,
    linkPreview: given.linkPreview?.url === link ? given.linkPreview : undefined,
    visibility: 'shared',
    owner: wisher,
    author: stored?.author ?? wisher,
    sharedOnce: true,
    createdAt: stored?.createdAt ?? now,
    updatedAt: now,
    firstSharedAt: stored ? stored.firstSharedAt : now,
    firstSharedDay: stored ? stored.firstSharedDay : dayStamp(now),
  };
  if (stored) {
    const { createdAt, updatedAt } = stored;
    if (sameContent(stored, { ...saved, createdAt, updatedAt })) return state;
    return recountDigests(withWishes(state, replaceWish(state.wishes, stored, saved)));
  }

  const next = announce(withWishes(state, [saved, ...state.wishes]), saved, now);
  return reward ? rewardContribution(recountDigests(next), now) : recountDigests(next);
}

/** The stored wish with this person's changes. What the partner has changed in it meanwhile is kept. */
function edited(stored: Wish, received: Wish, edit: Edit): Wish {
  const wish = withEdit({ ...stored, description: wishDescription(stored) }, received, edit, 'description');
  const imageCrop = mergedCrop(wish, received, stored);
  return restoreWish({ ...wish, id: stored.id, subtitle: wish.description, imageCrop }) ?? received;
}

/** Whose wish it was, if it is deleted: the sender of the message that announced it, as long as that is known. */
export function firstWisher(state: PairState, id: string): Person | undefined {
  const from = messageOf(state, wishCardId(id))?.from;
  return isPerson(from) ? from : undefined;
}

function announce(state: PairState, wish: Wish, now: number): PairState {
  const message = wishShareMessage(wish, state.activePerson, now);
  return messageOf(state, message.id) ? state : withMessage(state, message);
}

export const wishCardId = (wishId: string) => `shared-wish:${wishId}`;

/** The message that announces a wish. Its id is made from the wish's, so that there is only one such message. */
export function wishShareMessage(wish: Wish, from: Person, createdAt: number): ChatMessage {
  return {
    id: wishCardId(wish.id),
    from,
    text: `Желание: ${wish.title}`,
    sharedWish: { sourceId: wish.id, title: wish.title, description: wishDescription(wish) },
    createdAt,
    time: localClock(createdAt),
  };
}

function addPreview(state: PairState, wish: Wish, { url, preview }: ActionOf<'WISH_PREVIEW'>): PairState {
  if (!isLinkPreview(preview)) return state;
  const next = applyWishPreview(wish, url, preview);
  return sameContent(wish, next) ? state : withWishes(state, replaceWish(state.wishes, wish, next));
}

// --- Categories of wishes

function allCategories({ wishes, wishCategories: created }: PairState): string[] {
  return distinctCategories([...wishCategories(wishes), ...created.me, ...created.partner]);
}

/** The category as the pair already writes it: «Дом» and «дом» are one. A new category keeps its own spelling. */
function knownCategory(state: PairState, category: string): string {
  const key = categoryKey(category);
  return allCategories(state).find((known) => categoryKey(known) === key) ?? categoryName(category);
}

function createCategory(state: PairState, text: unknown): PairState {
  const name = isText(text) ? categoryName(text) : '';
  if (!name || name.length > CATEGORY_LIMIT) return state;
  const key = categoryKey(name);
  if (allCategories(state).some((known) => categoryKey(known) === key)) return state;
  const { activePerson, wishCategories: created } = state;
  return { ...state, wishCategories: { ...created, [activePerson]: [...created[activePerson], name] } };
}
