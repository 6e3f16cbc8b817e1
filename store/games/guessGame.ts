/*
 * Turns the actions of "Кто из нас" into a new pair state and keeps the game's message in the
 * dialogue in step. An action finds its game by id and goes to starting, closing, marking the
 * wager or playing; a move is then worked out by the rules for one phone or for two. A refused
 * action gives back the same object, and callers rely on that identity to tell whether anything
 * changed. On one phone a round runs through self-ready, self, guess-ready, guess and reveal; on
 * two, an accepted invitation leads to self and then reveal. After the tenth reveal the game is
 * complete, which also settles the wager and the rubies.
 */
import { serverNow } from '@/domain/base/clocks';
import { guessCollection } from '@/domain/catalogue/liveCatalogue';
import { upsertDialogueEvent } from '@/domain/dialogue/dialogueEvents';
import { mayPlayAdult } from '@/domain/pair/adultContent';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { ChatMessage, SystemEvent } from '@/domain/records/dialogue';
import type { DeviceMode, GuessGame, GuessRound } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import { hasRubies } from '@/domain/rewards/rubies';
import type { ActionOf, GuessGameAction } from '@/store/actions';
import { awardRubySession } from '@/store/rewards/rubyAwards';
import { isEarlier } from '@/store/sessions/beginnings';
import { guessGameKey, PARTNER_JOINED } from './gameInvitations';
import { agreedWager, publishGameWager } from './gameWagers';
import { awaitedPerson, bothPicked, guessScores, guessTarget, howLeft } from './guessRounds';
import {
  GUESS_ROUNDS,
  guessRandom,
  selectGuessSituations,
  validGuessCollectionSituations,
} from './guessSituations';

/**
 * "Кто из нас". On one phone the partners hand it to each other: first the one whom the round is about picks, then
 * the other one guesses. On two phones both pick in any order, and both have to ask for the next round.
 */

type Play = Exclude<GuessGameAction, { type: 'GUESS_START' | 'GUESS_CLOSE' | 'GUESS_WAGER_DONE' }>;

export function reduceGuessGame(state: PairState, action: GuessGameAction): PairState {
  // Read once and handed down, so the game and its message carry the same time.
  const at = action.now ?? serverNow();
  // Handled before the lookup, since a new game can't be found in the list yet.
  if (action.type === 'GUESS_START') return start(state, action, at);

  const game = state.guessGames.find(({ id }) => id === action.id);
  if (!game) return state;
  switch (action.type) {
    case 'GUESS_WAGER_DONE':
      return markWager(state, game, at);
    case 'GUESS_CLOSE':
      return close(state, game, at);
    default:
      return play(state, game, action, at);
  }
}

/**
 * Checks the request, builds the whole game, and only then decides whether to add it or to merge
 * it into an open game of the pair. A merged game loses its own id.
 */
function start(state: PairState, action: ActionOf<'GUESS_START'>, at: number): PairState {
  const { id, collectionId } = action;
  const collection = guessCollection(collectionId);
  // The id is checked at run time too, and one that is already in use changes nothing.
  if (typeof id !== 'string' || !id || state.guessGames.some((game) => game.id === id)) return state;
  if (!collection || !validGuessCollectionSituations(collection.situations)) return state;
  if (collection.adult && !mayPlayAdult(state, action.adultConsent === true)) return state;

  const wager = agreedWager(action.wager);
  // Any other mode, or none, means one phone.
  const twoDevices = action.mode === 'two-devices';
  const game: GuessGame = {
    id,
    collectionId,
    title: collection.title,
    minutes: collection.minutes,
    adult: collection.adult,
    ...(wager && { wager }),
    situations: selectGuessSituations(collection.situations, guessRandom(id)),
    first: state.activePerson,
    index: 0,
    stage: twoDevices ? 'invited' : 'self-ready',
    mode: twoDevices ? 'two-devices' : 'one-device',
    rounds: Array.from({ length: GUESS_ROUNDS }, () => ({})),
    createdAt: at,
  };
  // An open game of the same collection comes first; otherwise a fresh invitation from the partner
  // will do, even to another collection. Games on one phone skip this.
  const open = twoDevices && (activeGuessGame(state, collectionId, 'two-devices') ?? crossing(state, game));
  if (open) return meet(state, open, game);

  const started = { ...state, guessGames: [...state.guessGames, game] };
  return twoDevices ? invite(started, game, at) : publishProgress(started, game, at);
}

/**
 * Both persons come from `first`, so the invitation reads the same whoever is active.
 */
function invite(state: PairState, game: GuessGame, at: number): PairState {
  return announce(
    state,
    game,
    { kind: 'invitation', status: 'pending' },
    {
      text: `${memberName(state, game.first)} приглашает в «Кто из нас · ${game.title}»`,
      actor: game.first,
      notificationFor: otherPerson(game.first),
    },
    at,
  );
}

/** In milliseconds. Two invitations within this time count as made at once. */
const CROSSING = 60_000;

/** The partner's invitation, if both have invited each other at the same time. */
function crossing({ guessGames }: PairState, game: GuessGame): GuessGame | undefined {
  // The collections may differ. Neither game may be for adults, and exactly 60,000 ms apart is
  // already too far. `findLast` takes the newest entry, as games are added at the end.
  return guessGames.findLast(
    (other) =>
      other.stage === 'invited' &&
      !isOver(other) &&
      other.first !== game.first &&
      !other.adult &&
      !game.adult &&
      Math.abs(other.createdAt - game.createdAt) < CROSSING,
  );
}

/**
 * Both have invited each other, so the game begins at once. But if the two invitations name different wagers, the
 * earlier one stays open, since nobody plays for a wager that they haven't seen.
 */
function meet(state: PairState, open: GuessGame, game: GuessGame): PairState {
  // If the game is already running, or the open invitation is one's own, starting again changes
  // nothing and the open game goes on.
  if (open.stage !== 'invited' || open.first === game.first) return state;
  // The game can't begin before the later of the two invitations was made.
  const at = Math.max(open.createdAt, game.createdAt);
  // The new invitation may be the earlier one, when it was made first but is processed second.
  const leads = isEarlier({ by: game.first, at: game.createdAt }, { by: open.first, at: open.createdAt });
  // The id of the open game stays even if the other invitation wins, because the key of the
  // message in the dialogue is built from it.
  const kept: GuessGame = { ...(leads ? game : open), id: open.id };
  // Say the open game is for coffee. An invitation for tea made 1 ms later is dropped and the
  // state stays as it is; made 1 ms earlier, it takes the place of the open one and is announced
  // anew.
  if (open.wager !== game.wager) return leads ? invite(withGame(state, open, kept), kept, at) : state;
  const met: GuessGame = { ...kept, stage: 'self', joinedAt: at };
  return publishProgress(withGame(state, open, met), met, at, true);
}

/**
 * On two phones either partner may close, which also serves to decline or withdraw an invitation.
 * The stage is left as it was, so it still shows how far the game got.
 */
function close(state: PairState, game: GuessGame, at: number): PairState {
  if (isOver(game) || !isOnOwnPhone(state, game)) return state;
  const left: GuessGame = { ...game, endedAt: at, endedBy: state.activePerson };
  return announce(
    withGame(state, game, left),
    game,
    { kind: 'invitation', status: 'cancelled' },
    { text: `Кто из нас · ${howLeft(left).toLowerCase()}.`, actor: undefined, notificationFor: undefined },
    at,
  );
}

/**
 * Closes the open games for adults when somebody turns adult content off. They can't open such a game any more to close
 * it themselves, and the partner would wait for ever.
 */
export function leaveAdultGames(state: PairState, at: number): PairState {
  // The list is taken from the state before the first closing. That works because closing one game
  // keeps the other objects, by which `withGame` finds them. Games that are already over pass
  // through unchanged.
  return state.guessGames
    .filter(({ adult, mode }) => adult && mode === 'two-devices')
    .reduce((left, game) => close(left, game, at), state);
}

/**
 * Works once, and only in a completed game with a wager. It doesn't ask who won, so a draw can be
 * marked as well, and it writes nothing into the dialogue.
 */
function markWager(state: PairState, game: GuessGame, at: number): PairState {
  if (!game.wager || game.stage !== 'complete' || game.wagerDoneAt !== undefined) return state;
  if (!isOnOwnPhone(state, game)) return state;
  return withGame(state, game, { ...game, wagerDoneAt: at });
}

function play(state: PairState, game: GuessGame, action: Play, at: number): PairState {
  // A game may be stored without its situations and rounds. It can't be played then, but `close`
  // needs neither of them.
  if (isOver(game) || !game.situations?.[game.index] || !game.rounds?.[game.index]) return state;
  const twoDevices = game.mode === 'two-devices';
  const next = twoDevices ? playOnTwoDevices(state, game, action, at) : playOnOneDevice(game, action, at);
  // The two step functions return the same object for a refused move, so this comparison keeps
  // refused moves out of the dialogue.
  if (next === game) return state;

  const joined = action.type === 'GUESS_JOIN';
  // Whoever joins gives up their own open invitations first. The joined game isn't among them, as
  // the partner started it, so its object is still in the list for `withGame` to replace.
  const changed = withGame(joined ? withdrawInvitations(state, at) : state, game, next);
  const completed = next.stage === 'complete';
  // On one phone the message changes only at a reveal or at the end, as the steps between don't
  // alter its count. On two phones any accepted move may change whose turn it is.
  const progressed = twoDevices || next.stage === 'reveal' || completed;
  const announced = progressed ? publishProgress(changed, next, at, joined) : changed;
  if (!completed || !hasRubies(state)) return announced;
  // Reached once per game, because a completed game is turned away at the top.
  return awardRubySession(announced, `guess:${game.id}`, `Игра · ${game.title}`, at, 'games');
}

/** Closes the invitations of somebody who joins the partner's game. */
function withdrawInvitations(state: PairState, at: number): PairState {
  // This may include invitations closed earlier, since they keep the stage; `close` leaves those
  // alone.
  const own = state.guessGames.filter(
    ({ stage, first }) => stage === 'invited' && first === state.activePerson,
  );
  return own.reduce((left, game) => close(left, game, at), state);
}

/**
 * Doesn't look at the active person, because both partners pick on the same phone; the stage alone
 * tells whose pick it is.
 */
function playOnOneDevice(game: GuessGame, action: Play, at: number): GuessGame {
  // The index ties a move to its round: a second `GUESS_NEXT` for round 3 arrives when round 4 is
  // open, and so skips nothing.
  if (action.type === 'GUESS_JOIN' || action.index !== game.index) return game;
  const { stage } = game;
  switch (action.type) {
    case 'GUESS_READY':
      if (stage === 'self-ready') return { ...game, stage: 'self' };
      return stage === 'guess-ready' ? { ...game, stage: 'guess' } : game;
    case 'GUESS_CHOOSE':
      // The action names the stage it was meant for, so a late tap on one's own answer can't be
      // taken for the partner's guess.
      if (action.stage !== stage || !isOption(game, action.option)) return game;
      if (stage === 'self') return { ...withPick(game, { actual: action.option }), stage: 'guess-ready' };
      return stage === 'guess' ? { ...withPick(game, { guess: action.option }), stage: 'reveal' } : game;
    case 'GUESS_NEXT':
      return stage === 'reveal' ? nextRound(game, 'self-ready', at) : game;
  }
}

function playOnTwoDevices(state: PairState, game: GuessGame, action: Play, at: number): GuessGame {
  const person = state.activePerson;
  if (action.type === 'GUESS_JOIN') {
    // Only the invited partner can join, and only once.
    if (game.stage !== 'invited' || person === game.first) return game;
    // The inviter's consent doesn't count for the partner, who is asked separately.
    if (game.adult && !mayPlayAdult(state, action.adultConsent === true)) return game;
    return { ...game, stage: 'self', joinedAt: at };
  }
  if (action.index !== game.index) return game;
  switch (action.type) {
    case 'GUESS_CHOOSE': {
      const round = game.rounds[game.index] ?? {};
      const about = guessTarget(game, game.index) === person;
      // The person whom the round is about gives the true answer, the other one the guess.
      const own = about ? 'actual' : 'guess';
      // The game stays in stage self until both have picked. The stage in the action only says
      // which of the two picks is meant and has to fit the person.
      if (game.stage !== 'self' || action.stage !== (about ? 'self' : 'guess')) return game;
      if (round[own] !== undefined || !isOption(game, action.option)) return game;
      // Keeps the order of picking: if the partner picks first, the list ends up as partner, me. A
      // round without picks starts from an empty set.
      const submitted = [...new Set(round.submitted).add(person)];
      const picked = withPick(game, { [own]: action.option, submitted });
      // `round` is still the one from before this pick, so this asks whether the current pick is
      // the second.
      const partnerPicked = round[about ? 'guess' : 'actual'] !== undefined;
      return partnerPicked ? { ...picked, stage: 'reveal' } : picked;
    }
    case 'GUESS_NEXT': {
      const ready = game.nextReady ?? [];
      if (game.stage !== 'reveal' || ready.includes(person)) return game;
      const nextReady = [...ready, person];
      // The first request is only noted. The second clears the list, so that the next reveal again
      // waits for both.
      return nextReady.length < 2
        ? { ...game, nextReady }
        : nextRound({ ...game, nextReady: [] }, 'self', at);
    }
    // This step is for handing over the phone, which only a shared phone needs.
    case 'GUESS_READY':
      return game;
    default:
      // Makes the type check fail when a new action gets no case of its own.
      action satisfies never;
      return game;
  }
}

// --- Functions for games on one phone as well as on two

/** The open game that goes on when somebody starts the same collection again. */
export function activeGuessGame(
  state: Pick<PairState, 'guessGames' | 'activePerson'>,
  collectionId: string,
  mode: DeviceMode,
): GuessGame | undefined {
  // Stored games without a mode count as games on one phone. If several fit, the newest wins.
  return state.guessGames.findLast(
    (game) =>
      game.collectionId === collectionId &&
      (game.mode ?? 'one-device') === mode &&
      !isOver(game) &&
      isOnOwnPhone(state, game),
  );
}

/**
 * A game that was left early keeps its stage, so the stage alone isn't enough.
 */
export const isOver = ({ stage, endedAt }: GuessGame) => stage === 'complete' || endedAt !== undefined;

/** A game for one phone belongs to the phone of whoever started it. */
export function isOnOwnPhone(
  { activePerson }: Pick<PairState, 'activePerson'>,
  { mode, first }: GuessGame,
): boolean {
  return mode === 'two-devices' || first === activePerson;
}

function isOption({ situations, index }: GuessGame, option: number): boolean {
  // Refuses fractions and values that aren't numbers; a negative or too large number finds no
  // option.
  return Number.isInteger(option) && situations[index]?.options[option] !== undefined;
}

function withPick(game: GuessGame, pick: GuessRound): GuessGame {
  // The pick is merged into the round, so a guess doesn't erase the answer given before it.
  const rounds = game.rounds.map((round, index) => (index === game.index ? { ...round, ...pick } : round));
  return { ...game, rounds };
}

function nextRound(game: GuessGame, stage: 'self-ready' | 'self', at: number): GuessGame {
  // Rounds count from 0, so the game completes at index 9, which stays as it is.
  if (game.index === GUESS_ROUNDS - 1) return { ...game, stage: 'complete', endedAt: at };
  return { ...game, index: game.index + 1, stage };
}

function withGame(state: PairState, game: GuessGame, changed: GuessGame): PairState {
  // Finds the game by identity and not by id: the caller has to pass the object that is in this
  // state, or nothing is replaced.
  return { ...state, guessGames: state.guessGames.map((each) => (each === game ? changed : each)) };
}

// --- Telling of the game in the dialogue

/**
 * Writes or updates the game's message in the dialogue: how far the partners are and, at last, how it ended. In a game
 * on two phones, this also notifies the person whose turn it is or, if somebody has just `joined`, the inviter.
 */
export function publishProgress(state: PairState, game: GuessGame, at: number, joined = false): PairState {
  const title = `Кто из нас · ${game.title}\n`;
  const twoDevices = game.mode === 'two-devices';
  const awaited = twoDevices ? awaitedPerson(game) : undefined;
  // On one phone this is false, and spreading it adds no fields. A join takes precedence over the
  // turn: the active person has just joined, so the inviter is told.
  const called = twoDevices && {
    actor: undefined,
    notificationFor: joined ? otherPerson(state.activePerson) : awaited,
    notificationText: joined ? PARTNER_JOINED : awaited && 'Кто из нас · твой ход.',
  };
  if (game.stage !== 'complete') {
    // Only rounds with both picks count, so a single pick on two phones doesn't raise the number.
    const done = game.rounds.filter(bothPicked).length;
    const way = twoDevices ? 'Каждый со своего устройства.' : 'Игра с одного телефона.';
    const text = `${title}Разобрали ${done} из 10 ситуаций. ${way}`;
    const event = { kind: 'invitation', status: 'accepted' } as const;
    return announce(state, game, event, { text, ...called }, at, awaited && 'latest');
  }

  const { me, partner } = guessScores(game);
  // Each guesses in five of the ten rounds, hence the 5 for both.
  const scores = `${memberName(state, 'me')}: ${me} / 5 · ${memberName(state, 'partner')}: ${partner} / 5`;
  const event = { kind: 'result', status: 'completed' } as const;
  const announced = announce(state, game, event, { text: title + scores, ...called }, at);
  // Fewer right guesses lose. With 5 to 5 there is no loser, and `publishGameWager` then leaves
  // the state as it is.
  const loser = me === partner ? null : me < partner ? 'me' : 'partner';
  return publishGameWager(announced, `guess:${game.id}`, game.wager, loser, at);
}

/**
 * `mode` here is how the message is updated; the mode of the game is renamed to `played` to keep
 * the two apart.
 */
function announce(
  state: PairState,
  { id, mode: played }: GuessGame,
  event: Pick<SystemEvent, 'kind' | 'status'>,
  fields: Partial<ChatMessage>,
  at: number,
  mode?: 'latest',
): PairState {
  const links = {
    gameId: `guess-session:${id}`,
    ...(played === 'two-devices' && { targetId: `guess-online:${id}` }),
  };
  // The key depends only on the game's id, so the invitation, the progress and the result share
  // one message.
  return upsertDialogueEvent(state, { ...event, key: guessGameKey(id) }, { ...links, ...fields }, at, mode);
}
