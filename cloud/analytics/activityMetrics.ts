/*
 * Works out from the states before and after a store action whether the active person took part in
 * a public activity or completed one. `activityActionMetrics` gets an outcome from `outcomeOf`,
 * which handles some actions itself and leaves the others to `answered` and `played`. These find
 * the record that the action changed by means of `changed`, and treat an unchanged one as nothing
 * done. No state is kept between calls, so one occasion can be emitted repeatedly, for example at
 * each move of a game, and whoever receives it has to drop the repeats.
 */
import { skippedAnswer, validActivityAnswer } from '@/domain/activities/answers';
import type { Person } from '@/domain/base/common';
import { guessGameId } from '@/domain/catalogue/liveCatalogue';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { ActionOf, StoreAction } from '@/store/actions';
import { type PublicActivity, publicActivity } from './publicActivity';

/** @param occasion an id for this one time that the activity is done, so that it is counted only once */
type Emit = (metric: 'participated' | 'completed', activity: PublicActivity, occasion: string) => void;

/**
 * A string is the occasion to report, while false or undefined means that there is nothing to
 * report.
 */
type Outcome = {
  activity: PublicActivity | undefined;
  participated?: string | false;
  completed?: string | false;
};

/** Calls `emit` when an action of this person was part of an activity, and when it has completed one. */
export function activityActionMetrics(
  before: PairState,
  after: PairState,
  action: StoreAction,
  emit: Emit,
): void {
  // An action that left the state object as it was had no effect. For `GAME_COMPLETE` and
  // `PRACTICE_COMPLETE` this is the only check that something has changed.
  if (before === after) return;
  const { activity, participated, completed } = outcomeOf(before, after, action) ?? {};
  // Without a public activity nothing is emitted, so the ids of other activities don't get out
  // this way.
  if (!activity) return;
  if (participated) emit('participated', activity, participated);
  if (completed && activity.completable) emit('completed', activity, completed);
}

function outcomeOf(before: PairState, after: PairState, action: StoreAction): Outcome | undefined {
  switch (action.type) {
    case 'SCENARIO_ANSWER':
      return answered(before, after, action);
    case 'DATE_SESSION_START':
    case 'DATE_SESSION_FINISH': {
      const [earlier, session] = changed(before.dateSessions, after.dateSessions, action.id);
      if (!session) return undefined;
      // Completed only by the action that sets `endedAt`: starting session `d` gives participation
      // alone, and finishing it gives both, each with the occasion `d`.
      return {
        activity: publicActivity(session.materialId),
        participated: session.id,
        completed: session.endedAt !== undefined && earlier?.endedAt === undefined && session.id,
      };
    }
    case 'ACTIVITY_START': {
      // Has to be built just like the keys of `activityStarts`, or the start isn't found. The
      // occasion adds the start time to it, as in `me:game:draw:` and the time, so that a later
      // start counts anew.
      const key = `${before.activePerson}:${action.kind}:${action.id}`;
      const start = after.activityStarts[key];
      if (start === undefined || start === before.activityStarts[key]) return undefined;
      return { activity: publicActivity(action.id), participated: `${key}:${start}` };
    }
    case 'GAME_COMPLETE':
    case 'PRACTICE_COMPLETE': {
      const { id } = action;
      if ('rewardOnly' in action && action.rewardOnly) return undefined;
      // No session is looked up here, so the id of the activity is also the occasion, the same one
      // each time.
      return { activity: publicActivity(id), participated: id, completed: id };
    }
    default:
      return played(before, after, action);
  }
}

/**
 * Other actions on a table game still reach `played` and can complete a round there, but they
 * aren't participation.
 */
const tableMoves = new Set<string>([
  'TABLE_GAME_START',
  'TABLE_GAME_JOIN',
  'TABLE_GAME_MOVE',
  'TABLE_GAME_DRAW',
  'TABLE_GAME_WISH',
]);
const guessMoves = new Set<string>(['GUESS_START', 'GUESS_JOIN', 'GUESS_CHOOSE']);

function played(before: PairState, after: PairState, action: StoreAction): Outcome | undefined {
  const id = 'id' in action && typeof action.id === 'string' ? action.id : undefined;
  if (!id) return undefined;
  if (action.type.startsWith('TABLE_GAME_')) {
    const [earlier, game] = changed(before.tableGames, after.tableGames, id);
    // This also covers a game that the action hasn't changed or has removed, as `game` is
    // undefined then.
    if (game?.status !== 'playing') return undefined;
    // Only a game with a `tic` result can be completed here, and only by the action that brings
    // the result. The round is part of the occasion, as in `g:0`, because one game id can go
    // through several rounds.
    return {
      activity: publicActivity(game.gameId),
      participated: tableMoves.has(action.type) && id,
      completed: Boolean(game.tic?.result) && !earlier?.tic?.result && `${id}:${game.round}`,
    };
  }
  if (action.type.startsWith('GUESS_') && action.type !== 'GUESS_CLOSE') {
    const [earlier, game] = changed(before.guessGames, after.guessGames, id);
    if (!game) return undefined;
    return {
      activity: publicActivity(guessGameId(game.collectionId)),
      participated: guessMoves.has(action.type) && id,
      completed: game.stage === 'complete' && earlier?.stage !== 'complete' && id,
    };
  }
  return undefined;
}

/**
 * The record before the action and after it. The second is undefined when the action hasn't changed the record: then it
 * is still the same object, since reducers replace only the records that they change.
 */
function changed<Item extends { id: string }>(
  before: readonly Item[] | undefined,
  after: readonly Item[] | undefined,
  id: string,
): [Item | undefined, Item | undefined] {
  const find = (items: readonly Item[] | undefined) => items?.find((item) => item.id === id);
  const [earlier, item] = [find(before), find(after)];
  // A new record gives `[undefined, item]`, and a removed one gives `[earlier, undefined]`, which
  // callers treat like an unchanged one.
  return [earlier, item === earlier ? undefined : item];
}

function answered(
  before: PairState,
  after: PairState,
  { id, cardId, person }: ActionOf<'SCENARIO_ANSWER'>,
): Outcome | undefined {
  // Two people can answer on one device, so an answer given for somebody other than the active
  // person isn't counted.
  if (person !== before.activePerson) return undefined;
  const [earlier, session] = changed(before.scenarioSessions, after.scenarioSessions, id);
  const card = session?.cards.find((each) => each.id === cardId);
  if (!session || !card || session.cancelledAt !== undefined) return undefined;
  // Compares this one answer, because the session may have changed elsewhere while the answer
  // stayed the same.
  const isNew = session.answers[cardId]?.[person] !== earlier?.answers[cardId]?.[person];
  if (!isNew || !hasAnswered(session, card, person)) return undefined;

  const { catalogueId, sourceQuestionId, taskId, gameId, rewardGameId } = session;
  // The order matters: the first of these ids that belongs to a public activity names the session.
  const names = [catalogueId, sourceQuestionId, taskId, gameId, rewardGameId];
  // `every` is true for an empty list, so the length is checked first. Only this person's answers
  // count, whatever the partner has left open.
  const isComplete = (of: ScenarioSession | undefined) =>
    Boolean(of?.cards.length) && of?.cards.every((each) => hasAnswered(of, each, person));
  // Changing an answer in a session that was complete already is participation again, but not
  // another completion.
  return {
    activity: names.map(publicActivity).find((found) => found !== undefined),
    participated: id,
    completed: isComplete(session) && !isComplete(earlier) && id,
  };
}

function hasAnswered(session: ScenarioSession, card: ScenarioSession['cards'][number], person: Person) {
  const answer: unknown = session.answers[card.id]?.[person];
  return typeof answer === 'string' && answer !== skippedAnswer && validActivityAnswer(card, answer, session);
}
