import { fields, isPerson, isText, listOf, oneOf, optional, whole } from '@/domain/base/shapes';
import { otherPerson } from '@/domain/pair/persons';
import type { RandomSource } from '@/domain/recommendation/randomDraws';
import type { WishCard, WishCardGame, WishCardRating } from '@/domain/records/games';
import type { Person } from '@/domain/records/pairState';
import type { WishCardMove } from '@/store/actions';
import { drawCard, newCardDraw } from './cardDraw';
import { playableWishCards, type WishDeckId, wishDeck } from './wishDecks';

/**
 * The two games with wish cards, played in turn on one phone.
 *
 * In "Искушение" (`part` 1), a card asks two questions, to be answered as the partner would; the partner rates the
 * answers, then the card's task opens. In "Табу" (`part` 2), a card has no questions, only a scene to play. If the card
 * is black, the partner decides first whether they play it.
 */

export const MOST_POINTS = 9999;
const MOST_CARDS = 54;
/** What it costs in the second game to choose a card oneself. */
export const WISH_PRICE = 20;
const RIGHT = 4;

export function newWishCardGame(
  deckId: WishDeckId,
  turn: Person,
  points: Record<Person, number> = { me: 0, partner: 0 },
): WishCardGame {
  return {
    part: deckId === 'wish-cards-dark-1' ? 1 : 2,
    rules: wishDeck(deckId)?.rules ?? '',
    cards: playableWishCards(deckId).map((card) => ({ ...card, questions: [...(card.questions ?? [])] })),
    deck: newCardDraw(),
    turn,
    current: null,
    phase: 'questions',
    ratings: [null, null],
    points: { ...points },
    completed: 0,
    history: [],
  };
}

export function moveWishCardGame(
  game: WishCardGame,
  move: WishCardMove,
  now: number,
  random?: RandomSource,
): WishCardGame {
  switch (move.move) {
    // The points can be changed and given to the partner at any time, also while a card is open.
    case 'set-points':
      if (!isPerson(move.target) || !isScore(move.points)) return game;
      return move.points === game.points[move.target] ? game : withPoints(game, move.target, move.points);
    case 'transfer':
      return isPerson(move.from) ? transfer(game, move.from, move.amount) : game;
    case 'purchase':
      return game.current === null ? purchase(game, move.cardId) : game;
    case 'draw':
      return game.current === null ? draw(game, random) : game;
  }

  const card = openCard(game);
  if (!card) return game;
  switch (move.move) {
    case 'rate':
      return rate(game, move.question, move.rating);
    case 'answer': {
      // The questions are rated in order: only the first one without a rating can be answered.
      if (move.question !== game.ratings.indexOf(null)) return game;
      const rated = rate(game, move.question, move.rating);
      return rated === game ? game : reveal(rated);
    }
    case 'reveal':
      return reveal(game);
    case 'offer':
      return game.phase === 'offer' ? { ...game, phase: 'task' } : game;
    case 'buyout': {
      if (game.part !== 1 || game.phase !== 'task' || allRight(game, card)) return game;
      const paid = transfer(game, game.turn, move.amount);
      return paid === game ? game : finishWishCard(paid, true, now, move.amount);
    }
    case 'finish': {
      const skip = Boolean(move.skip);
      if (game.phase !== 'task' && !(skip && game.part === 2)) return game;
      // Somebody who can't skip the card for free has to pay for it, with the move "buyout".
      if (skip && !maySkip(game, card)) return game;
      return finishWishCard(game, skip, now);
    }
    default:
      move.move satisfies never;
      return game;
  }
}

/** Ends the open card; the turn passes to the other player. */
export function finishWishCard(
  game: WishCardGame,
  skipped: boolean,
  at: number,
  boughtOut?: number,
): WishCardGame {
  const card = openCard(game);
  if (!card) return game;
  const gain = !skipped && allRight(game, card) ? (card.points ?? 0) : 0;
  return {
    ...withPoints(game, game.turn, game.points[game.turn] + gain),
    current: null,
    phase: 'questions',
    ratings: [null, null],
    purchased: false,
    turn: otherPerson(game.turn),
    completed: game.completed + (skipped ? 0 : 1),
    history: [
      ...game.history,
      {
        cardId: card.id,
        by: game.turn,
        ratings: [...game.ratings],
        skipped,
        ...(boughtOut !== undefined && { boughtOut }),
        at,
      },
    ],
  };
}

/** How many cards have been played to the end: questions, ratings and task. Every third one is rewarded. */
export function darkOneRounds({ history, cards }: WishCardGame): number {
  const asking = new Set(cards.filter(({ joker }) => !joker).map(({ id }) => id));
  return history.filter(
    ({ cardId, skipped, ratings }) => !skipped && !ratings.includes(null) && asking.has(cardId),
  ).length;
}

// --- The open card: drawing or buying it, and rating the answers

export const openCard = (game: WishCardGame): WishCard | undefined =>
  game.current === null ? undefined : game.cards[game.current];

/** Whether both answers to the card were right. False for jokers and in the second game, which have no questions. */
export function allRight({ part, ratings }: WishCardGame, card: WishCard): boolean {
  return part === 1 && !card.joker && ratings.every((rating) => rating === RIGHT);
}

/** Whether a card may be skipped for free: always in the second game, else with two right answers or nothing to pay with. */
export const maySkip = (game: WishCardGame, card: WishCard): boolean =>
  game.part === 2 || allRight(game, card) || !canTransfer(game.points, game.turn, 1);

function draw(game: WishCardGame, random?: RandomSource): WishCardGame {
  if (!game.cards.length) return game;
  const { index, state } = drawCard(game.deck, game.cards.length, random);
  const card = game.cards[index];
  const asks = game.part === 1 && !card?.joker;
  const offered = game.part === 2 && card?.color === 'black';
  return {
    ...game,
    deck: state,
    current: index,
    purchased: false,
    ratings: [null, null],
    phase: asks ? 'questions' : offered ? 'offer' : 'task',
  };
}

/** The buyer chooses a card, and the partner decides whether the two play it. So the turn passes to the partner. */
function purchase(game: WishCardGame, cardId: string): WishCardGame {
  const index = game.cards.findIndex(({ id }) => id === cardId);
  const points = game.points[game.turn];
  if (game.part !== 2 || points < WISH_PRICE || index < 0) return game;
  return {
    ...withPoints(game, game.turn, points - WISH_PRICE),
    turn: otherPerson(game.turn),
    current: index,
    purchased: true,
    ratings: [null, null],
    phase: 'offer',
    deck: { remaining: game.deck.remaining.filter((card) => card !== index), last: index },
  };
}

function rate(game: WishCardGame, question: 0 | 1, rating: WishCardRating): WishCardGame {
  if (game.part !== 1 || game.phase !== 'questions') return game;
  if (question !== 0 && question !== 1) return game;
  if (!isRating(rating) || game.ratings[question] === rating) return game;
  const [first, second] = game.ratings;
  return { ...game, ratings: question === 0 ? [rating, second] : [first, rating] };
}

function reveal(game: WishCardGame): WishCardGame {
  const [first, second] = game.ratings;
  if (game.part !== 1 || game.phase !== 'questions' || first === null || second === null) return game;
  return { ...withPoints(game, game.turn, game.points[game.turn] + first + second), phase: 'task' };
}

// --- Counting points, and giving them to the other player

const isScore = whole(0, MOST_POINTS);
const isRating = oneOf(0, 2, RIGHT);

function withPoints(game: WishCardGame, person: Person, points: number): WishCardGame {
  return { ...game, points: { ...game.points, [person]: Math.min(points, MOST_POINTS) } };
}

/** Whether `from` can give so many points to the other one. Both have to stay between 0 and `MOST_POINTS`. */
export function canTransfer(points: WishCardGame['points'], from: Person, amount: number): boolean {
  return whole(1)(amount) && isScore(points[from] - amount) && isScore(points[otherPerson(from)] + amount);
}

function transfer(game: WishCardGame, from: Person, amount: number): WishCardGame {
  const { points } = game;
  if (!canTransfer(points, from, amount)) return game;
  const to = otherPerson(from);
  return { ...game, points: { ...points, [from]: points[from] - amount, [to]: points[to] + amount } };
}

// --- Checking a stored game

const isRatings = listOf(oneOf(null, 0, 2, RIGHT), 2, 2);

const isGame = fields<WishCardGame>({
  part: oneOf(1, 2),
  rules: isText,
  cards: listOf(
    fields<WishCard>({
      id: isText,
      task: isText,
      questions: optional(listOf(isText)),
      points: (points) => points == null || whole(0)(points),
    }),
    1,
    MOST_CARDS,
  ),
  turn: isPerson,
  phase: oneOf('questions', 'offer', 'task'),
  ratings: isRatings,
  points: fields({ me: isScore, partner: isScore }),
  completed: whole(0),
  history: listOf(fields({ cardId: isText, ratings: isRatings })),
});

export function validWishCardGame(value: unknown): value is WishCardGame {
  if (!isGame(value)) return false;
  const { cards, deck, current } = value;
  const isCard = whole(0, cards.length - 1);
  return fields({ remaining: listOf(isCard) })(deck) && (current === null || isCard(current));
}
