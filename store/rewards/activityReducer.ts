/*
 * Carries out the actions that start an activity or complete a game or a practice. Starts and
 * practices are handed on, while a completed game passes through three steps, each on the state
 * that the last one returned: it is recorded, then paid, then the accepted invitations to it are
 * completed. Which payment applies depends on whether the pair has rubies yet: before that a first
 * completion earns points, afterwards a play that was started does.
 */
import { serverNow } from '@/domain/base/clocks';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import { unsettledMessages } from '@/domain/dialogue/messages';
import type { PairState } from '@/domain/records/pairState';
import { balanceChange } from '@/domain/rewards/points';
import { hasRubies, RUBY_VERSION } from '@/domain/rewards/rubies';
import type { ActionOf, ActivityAction, Reduce } from '@/store/actions';
import { currentPlay, startActivity } from './activityStarts';
import { isUnpaid } from './pastRewards';
import { completePracticeReward } from './practiceReward';
import { awardRubySession } from './rubyAwards';

export function reduceActivity(state: PairState, action: ActivityAction, reduce: Reduce): PairState {
  const now = action.now ?? serverNow();
  switch (action.type) {
    case 'ACTIVITY_START':
      return startActivity(state, action, now);
    case 'GAME_COMPLETE':
      return completeGame(state, action, now, reduce);
    case 'PRACTICE_COMPLETE':
      return completePracticeReward(state, action.id, now);
  }
}

const FIRST_COMPLETION = 20;

function completeGame(
  state: PairState,
  { id, taskDay, rewardOnly }: ActionOf<'GAME_COMPLETE'>,
  now: number,
  reduce: Reduce,
): PairState {
  // The id is checked at run time in spite of its type. Without a usable one nothing is recorded
  // or paid.
  if (typeof id !== 'string' || !id) return state;
  const completed = recordCompletion(state, id, now);
  // The task of the day and the catalogue have rewards of their own.
  const rewarded = taskDay || catalogueMaterial(id) ? completed : rewardPlay(completed, id, now);
  if (rewardOnly) return rewarded;
  // The invitations are picked once from the paid state, and each is then completed on the result
  // of the one before, so no change is lost.
  return unsettledMessages(rewarded)
    .filter(({ invitation }) => invitation?.gameId === id && invitation.status === 'accepted')
    .reduce((next, message) => reduce(next, { type: 'INVITE_COMPLETE', id: message.id, now }), rewarded);
}

/**
 * Notes a game once for each person, which also keeps the points from being paid twice. If one
 * partner has completed it, the other still gets an entry in `completedBy` and the 20 points, but
 * `completedGames` doesn't grow.
 */
function recordCompletion(state: PairState, id: string, now: number): PairState {
  const { activePerson: person, completedGames, completedBy } = state;
  if (completedBy[person].includes(id)) return state;
  const next: PairState = {
    ...state,
    completedGames: completedGames.includes(id) ? completedGames : [...completedGames, id],
    completedBy: { ...completedBy, [person]: [...completedBy[person], id] },
    dailyDone: state.dailyDone || id === 'question',
  };
  return hasRubies(state)
    ? next
    : balanceChange(next, FIRST_COMPLETION, 'Завершённая активность', 'game', person, now);
}

/** Pays rubies for a game, unless it began while the pair still earned points, or too long ago. */
function rewardPlay(state: PairState, id: string, now: number): PairState {
  const play = currentPlay(state, id);
  const since = state.rewardCounts[RUBY_VERSION];
  // A play that began at the very moment rubies did is still paid, as only an earlier start is
  // refused. Without a current play or a start of rubies there is nothing to compare.
  if (!play || !since || play.startedAt < since || isUnpaid(state, play.startedAt)) return state;
  return awardRubySession(state, play.session, 'Завершённый сценарий', now);
}
