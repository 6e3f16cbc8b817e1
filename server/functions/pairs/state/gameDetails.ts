import type { AliasGame, GuessGame, TableGame } from '@/domain/records/games';
import { need } from './reading';

/**
 * A game keeps a copy of all its cards, words or situations. Once it has ended long ago, only its own screen asks for
 * these details. So they are stored apart from the list of games. In their place the list has stand-ins: see
 * `reading.ts`.
 */
export type Game = TableGame | GuessGame;

export const isGames = (field: string): field is 'tableGames' | 'guessGames' =>
  field === 'tableGames' || field === 'guessGames';

const details: ReadonlySet<string> = new Set(['wish', 'truth', 'alias', 'ticHistory', 'situations']);

/**
 * What the stored list of games has in place of a detail that is stored apart. For a word game (`alias`) it keeps the
 * `phase`, since that tells whether the game is over.
 */
type Mark = { apart: true; isList: boolean; phase?: AliasGame['phase'] };

const isMark = (field: string, value: unknown): value is Mark =>
  details.has(field) && (value as Mark | undefined)?.apart === true;

/** By game: the form in which the list of games stores it. */
const stored = new WeakMap<object, object>();

export type Details = { gameId: string; content: string };

/**
 * The list of games as it is stored, and the details that have to be stored apart from it.
 *
 * @param ended the ids of the games whose details are to be stored apart
 * @param before the list that is in the database now. `stored` also remembers forms of games from changes that have
 * failed. These aren't in the list, and the details of such games still have to be written
 */
export function splitGames(
  games: Game[],
  ended: ReadonlySet<string>,
  before: unknown,
): { list: object[]; apart: Details[] } {
  const apart: Details[] = [];
  const written = new Set(Array.isArray(before) ? before : []);
  const list = games.map((game) => {
    const known = stored.get(game);
    if (known && written.has(known)) return known;
    if (!ended.has(game.id)) return formOf(game);
    const own = Object.entries(game).filter(([field, value]) => details.has(field) && isOwn(value));
    if (known && own.length === 0) return known;
    if (own.length > 0) apart.push({ gameId: game.id, content: JSON.stringify(Object.fromEntries(own)) });
    const marks = own.map(([field, value]) => {
      const phase = field === 'alias' ? (value as AliasGame).phase : undefined;
      return [field, { apart: true, isList: Array.isArray(value), phase } satisfies Mark];
    });
    const form = { ...formOf(game), ...Object.fromEntries(marks) };
    stored.set(game, form);
    return form;
  });
  return { list, apart };
}

const marks = new WeakMap<object, Mark>();
export const isApart = (game: Game): boolean => Object.values(game).some((value) => marks.has(Object(value)));

const isOwn = (value: unknown) => typeof value === 'object' && value !== null && !marks.has(value);

/** The game as the list of games stores it: with a `Mark` in place of each stand-in. */
function formOf(game: Game): object {
  const gone = Object.entries(game).flatMap(([field, value]) => {
    const mark = details.has(field) && marks.get(Object(value));
    return mark ? [[field, mark]] : [];
  });
  if (gone.length === 0) return game;
  const form = { ...game, ...Object.fromEntries(gone) };
  stored.set(game, form);
  return form;
}

/** The games of a stored list, with stand-ins for the details that are stored apart. */
export const gamesIn = (list: object[]): Game[] =>
  list.map((form) => {
    const apart = Object.entries(form).filter((entry): entry is [string, Mark] => isMark(...entry));
    if (apart.length === 0) return form as Game;
    const { id } = form as Game;
    const game = { ...form, ...Object.fromEntries(apart.map(([field, mark]) => [field, standIn(id, mark)])) };
    stored.set(game, form);
    return game as unknown as Game;
  });

function standIn(gameId: string, mark: Mark): object {
  const look = () => need({ games: [gameId] });
  const value = new Proxy(mark.isList ? [] : {}, {
    get: (_, name) => (name === 'phase' && mark.phase ? mark.phase : look()),
    has: look,
    ownKeys: look,
    getOwnPropertyDescriptor: look,
    getPrototypeOf: look,
  });
  marks.set(value, mark);
  return value;
}

export const withDetails = (games: Game[], read: ReadonlyMap<string, object>): Game[] =>
  games.map((game) => {
    const known = read.get(game.id);
    if (!known) return game;
    const whole = { ...game, ...known };
    stored.set(whole, stored.get(game) ?? game);
    return whole;
  });
