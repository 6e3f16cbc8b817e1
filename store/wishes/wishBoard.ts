/*
 * Keeps the list of covers on the board in step with the wishes, and carries out the actions on
 * it. Input from storage or actions is first limited by the geometry helpers, then put into a new
 * list; the old list is never altered. An action without effect returns the state object it was
 * given, so callers can tell by identity that nothing happened.
 */
import { sameContent } from '@/domain/base/sameContent';
import { isFiniteNumber, isRecord, isText } from '@/domain/base/shapes';
import type { PairState } from '@/domain/records/pairState';
import type { Wish, WishBoardItem } from '@/domain/records/wishes';
import { wishCover } from '@/domain/space/wishes';
import type { ActionOf, WishBoardAction } from '@/store/actions';
import { BOARD_DEFAULT_VIEW, boardPlacement, boardTransform, restoreBoardView } from './boardGeometry';

/** The wish board shows the covers of wishes. Each is there at most once, and the last in the list lies on top. */

const coveredWishes = (wishes: Wish[]): Set<string> =>
  new Set(wishes.filter((wish) => wishCover(wish)).map(({ id }) => id));

/** States of pairs that never opened the board may have none. */
const boardOf = (state: PairState): WishBoardItem[] => state.wishBoard ?? [];

/**
 * Also used after wishes change, to take off covers that are gone. Order is kept, so what lay on
 * top stays there.
 */
export function restoreWishBoard(value: unknown, wishes: Wish[]): WishBoardItem[] {
  if (!Array.isArray(value)) return [];
  const free = coveredWishes(wishes);
  const board: WishBoardItem[] = [];
  for (const item of value) {
    // `delete` is true only the first time an id is taken out, so this one test rejects unknown
    // wishes, wishes without a cover and repeated ids.
    if (!isRecord(item) || !isText(item.wishId) || !free.delete(item.wishId)) continue;
    // The default place goes by the number of covers kept so far, not by the position in the
    // stored list. Values of the stored item that are numbers then replace it.
    board.push(boardTransform({ wishId: item.wishId, ...boardPlacement(board.length) }, item));
  }
  return board;
}

export function reduceWishBoard(state: PairState, action: WishBoardAction): PairState {
  const wishBoard = boardOf(state);
  switch (action.type) {
    case 'WISH_BOARD_ADD':
      return addToBoard(state, action.wishIds);
    case 'WISH_BOARD_PLACE':
      return placeOnBoard(state, action);
    case 'WISH_BOARD_UPDATE': {
      const item = wishBoard.find(({ wishId }) => wishId === action.wishId);
      if (!item) return state;
      const next = boardTransform(item, action.patch);
      // An update without any change still counts as a touch: a cover that lies lower comes to the
      // top.
      const onTop = item === wishBoard[wishBoard.length - 1];
      return onTop && sameContent(item, next) ? state : putOnTop(state, next);
    }
    case 'WISH_BOARD_REMOVE': {
      const left = wishBoard.filter(({ wishId }) => wishId !== action.wishId);
      return left.length === wishBoard.length ? state : { ...state, wishBoard: left };
    }
    case 'WISH_BOARD_VIEW': {
      const wishBoardView = restoreBoardView(action.view);
      // A missing view counts as the default one, so sending the default to a fresh state changes
      // nothing.
      return sameContent(state.wishBoardView ?? BOARD_DEFAULT_VIEW, wishBoardView)
        ? state
        : { ...state, wishBoardView };
    }
    default:
      // Fails the type check when a new kind of action has no case here.
      action satisfies never;
      return state;
  }
}

function addToBoard(state: PairState, wishIds: unknown): PairState {
  const free = coveredWishes(state.wishes);
  const before = boardOf(state);
  // Covers already there are taken out of `free`, so adding them again neither moves nor doubles
  // them.
  for (const { wishId } of before) free.delete(wishId);
  const wishBoard = [...before];
  for (const wishId of Array.isArray(wishIds) ? wishIds : []) {
    // The length grows with each push, so several covers added at once get places one after
    // another: with four on the board, the next two get places 4 and 5.
    if (free.delete(wishId)) wishBoard.push({ wishId, ...boardPlacement(wishBoard.length) });
  }
  return wishBoard.length === before.length ? state : { ...state, wishBoard };
}

function placeOnBoard(state: PairState, { wishId, x, y }: ActionOf<'WISH_BOARD_PLACE'>): PairState {
  const wish = state.wishes.find(({ id }) => id === wishId);
  if (!wish || !wishCover(wish) || !isFiniteNumber(x) || !isFiniteNumber(y)) return state;
  // A cover already on the board keeps its size and turn. For a new one, place 0 supplies just
  // these, as x and y are replaced in the next step.
  const item = boardOf(state).find((one) => one.wishId === wishId) ?? { wishId, ...boardPlacement(0) };
  return putOnTop(state, boardTransform(item, { x, y }));
}

function putOnTop(state: PairState, item: WishBoardItem): PairState {
  // Taking the old entry out before appending keeps each wish on the board once and puts this one
  // last, which is on top.
  const others = boardOf(state).filter(({ wishId }) => wishId !== item.wishId);
  return { ...state, wishBoard: [...others, item] };
}
