import type { Person } from '@/domain/base/common';
import { asWordWithin, otherPerson } from '@/domain/pair/persons';
import type { WishCardGame } from '@/domain/records/games';
import type { WishCardMove } from '@/store/actions';
import { canTransfer, MOST_POINTS, openCard } from '@/store/games/wishCardGame';
import { typedPoints } from './wishSession';

/** Of the one whose turn it is, and of the other. */
export type Names = { turn: string; other: string };

/** What stands on a card. A name is `literal`: it must not be worded for a gender. */
export type Face = { title: string; eyebrow?: string; literal?: boolean };

/** A round goes through these, and a joker straight from the first to the last. */
export const steps = ['turn', 'first question', 'second question', 'task'] as const;
export type DarkOneStep = (typeof steps)[number];

export function darkOneStep(wish: WishCardGame): DarkOneStep {
  if (!openCard(wish)) return 'turn';
  if (wish.phase !== 'questions') return 'task';
  return wish.ratings[0] === null ? 'first question' : 'second question';
}

export function faceOf(wish: WishCardGame, step: DarkOneStep, name: string): Face {
  const card = openCard(wish);
  if (!card || step === 'turn') return { title: `${name}, твой ход`, literal: true };
  if (step === 'task') return { title: card.task, eyebrow: asWordWithin(`Подчинение выполняет ${name}`) };
  return { title: card.questions?.[step === 'first question' ? 0 : 1] || 'Вопрос' };
}

/** What comes up behind the card that leaves. Which card is drawn, nobody knows before the move. */
export function faceAfter(wish: WishCardGame, move: WishCardMove, names: Names): Face | undefined {
  switch (move.move) {
    case 'answer':
      return faceOf(wish, move.question === 0 ? 'second question' : 'task', names.turn);
    case 'reveal':
      return faceOf(wish, 'task', names.turn);
    case 'finish':
    case 'buyout':
      return faceOf(wish, 'turn', names.other);
    default:
      return undefined;
  }
}

/** In a game from an earlier version both answers can be rated with the task still closed. */
export function awaitsReveal(wish: WishCardGame): boolean {
  return darkOneStep(wish) === 'second question' && wish.ratings[1] !== null && !openCard(wish)?.joker;
}

/** Why the typed buyout can't be paid. Nothing while it can, or while nothing is typed. */
export function buyoutProblem(
  points: WishCardGame['points'],
  payer: Person,
  text: string,
): string | undefined {
  const amount = typedPoints(text);
  if (points[payer] === 0 || amount > points[payer]) return 'Недостаточно баллов';
  if (!text || canTransfer(points, payer, amount)) return undefined;
  if (points[otherPerson(payer)] + amount > MOST_POINTS)
    return `Счёт партнёра достигнет лимита ${MOST_POINTS}`;
  return `Введи целое число от 1 до ${points[payer]}`;
}
