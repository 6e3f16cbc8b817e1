/*
 * Joins three records of visits into one tour, in which each visit carries its kind in its name.
 */
import { cards, steps } from './visits/cards';
import { games } from './visits/games';
import { tour } from './walk';

tour('a card of each format, a step of each format, and every game', {
  ...named('card', cards),
  ...named('step', steps),
  ...named('game', games),
});

/**
 * The prefix also keeps the kinds apart: a card and a step both called "x" become "card x" and
 * "step x", and neither overwrites the other when the records are spread.
 */
function named<Visit>(kind: string, visits: Record<string, Visit>) {
  return Object.fromEntries(Object.entries(visits).map(([name, visit]) => [`${kind} ${name}`, visit]));
}
