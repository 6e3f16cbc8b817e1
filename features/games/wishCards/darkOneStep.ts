import type { Person } from '@/domain/base/common';
import { asWordWithin, otherPerson } from '@/domain/pair/persons';
import type { WishCardGame } from '@/domain/records/games';
import type { WishCardMove } from '@/store/actions';
import { canTransfer, MOST_POINTS, openCard } from '@/store/games/wishCardGame';
import { typedPoints } from './wishSession';

/** The names of the player whose turn it is and of the other player. */
export type Names = { turn: string; other: string };

/** The texts on a card. A title with a name is `literal`: it is shown as it is, and not adapted to a gender. */
export type Face = { title: string; eyebrow?: string; literal?: boolean };

/** The steps of a round, in order. A joker asks no questions, so it leads from the first step to the last. */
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

/** The text of the next card, shown while the front one moves away. Undefined for "draw": that card isn't known yet. */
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

/** Whether both answers are rated but the task isn't shown yet. Only an earlier version leaves a game in this state. */
export function awaitsReveal(wish: WishCardGame): boolean {
  return darkOneStep(wish) === 'second question' && wish.ratings[1] !== null && !openCard(wish)?.joker;
}

/** Why the typed buyout can't be paid. Without points, it says so before anything is typed. */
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
