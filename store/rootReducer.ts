import { serverNow } from '@/domain/base/clocks';
import { isRecord } from '@/domain/base/shapes';
import { saveMyNuances } from '@/domain/questionnaire/questionnaireSaving';
import type { PairState } from '@/domain/records/pairState';
import { settleHeart } from '@/domain/rewards/points';
import type { RetiredAction, StoreAction } from './actions';
import { reduceDialogueCalendar } from './calendar/calendarReducer';
import { reduceDateSession } from './dates/dateSessions';
import { reduceDateSurprise } from './dates/dateSurprises';
import { isTooLate } from './deletions';
import { reduceDialogue } from './dialogue/dialogueReducer';
import { reduceInvitation } from './dialogue/invitations';
import { reduceFavourites } from './favourites';
import { leaveAdultGames, reduceGuessGame } from './games/guessGame';
import { reduceOwnGames } from './games/ownGames';
import { reduceTableGame } from './games/tableGames';
import { hydrate } from './hydrate';
import { freshState } from './initialState';
import { reduceLocalGames } from './localGames';
import { reduceMemory } from './moments/memoryReducer';
import { reduceMood } from './moods/moodReducer';
import { reduceNote } from './notes/noteReducer';
import { reduceActivity } from './rewards/activityReducer';
import { visitRubies } from './rewards/rubyAwards';
import { reducePairSessions } from './sessions/pairSessions';
import {
  dismissSuggestion,
  flipReminder,
  saveAiPreferences,
  saveProfile,
  saveQuestionDraft,
} from './smallCases';
import { reduceTask } from './tasks/taskReducer';
import { reduceWishBoard } from './wishes/wishBoard';
import { reduceWish } from './wishes/wishReducer';

/** The last time that a `Date` can hold. A record with a later one could neither be stored nor shown. */
const LAST_TIME = 8.64e15;

/** Whether a value is an action at all: queues and requests can hold anything. Each case below checks its fields. */
export function isAction(value: unknown): value is StoreAction {
  if (!isRecord(value)) return false;
  const { now = 0 } = value;
  return typeof now === 'number' && Math.abs(now) <= LAST_TIME;
}

/**
 * The one function that changes what a pair shares. Phones and the server run it over the same actions and
 * have to arrive at the same state.
 *
 * An action that is invalid, unknown or without effect gives the very same object back.
 */
export function reducer(state: PairState, action: StoreAction): PairState {
  if (!isAction(action) || isTooLate(state, action)) return state;

  switch (action.type) {
    // The two people, their settings, and the state as a whole
    case 'PERSON':
      if (action.person !== 'me' && action.person !== 'partner') return state;
      return action.person === state.activePerson ? state : { ...state, activePerson: action.person };
    case 'PROFILE':
      return saveProfile(state, action);
    case 'AI_PREFERENCES':
      return saveAiPreferences(state, action);
    case 'MY_NUANCES_SAVE': {
      const { person, revision, answers, before, to, now: updatedAt = serverNow() } = action;
      return saveMyNuances(state, person, revision, answers, updatedAt, { before, toPartner: Boolean(to) });
    }
    case 'NOTIFICATIONS':
      return { ...state, notificationsEnabled: Boolean(action.enabled) };
    case 'REMINDER':
      return flipReminder(state, action);
    case 'HYDRATE':
      return hydrate(state, action.state);
    case 'RESET':
      return freshState();

    // The dialogue
    case 'MESSAGE':
    case 'VOICE_SEND':
    case 'MESSAGE_LINK_PREVIEW':
    case 'MESSAGE_REACT':
    case 'MESSAGE_PIN':
    case 'MESSAGE_DELETE':
    case 'CHAT_READ':
      return reduceDialogue(state, action);
    case 'INVITE':
    case 'INVITE_ACCEPT':
    case 'INVITE_COMPLETE':
      return reduceInvitation(state, action);

    // Moods
    case 'MOOD_REQUEST':
    case 'MOOD_SAVE':
    case 'MOOD':
    case 'MOOD_CARE':
    case 'MOOD_TICK':
    case 'MOOD_NEXT':
    case 'MOOD_PROPOSE':
    case 'MOOD_RESPOND':
    case 'MOOD_CONFIRM':
    case 'MOOD_FEEDBACK':
      return reduceMood(state, action);

    // Notes, wishes and moments
    case 'NOTE_SAVE':
    case 'NOTE_DELETE':
    case 'NOTE_CHECK':
    case 'NOTE_LINK_PREVIEW':
      return reduceNote(state, action);
    case 'WISH_ADD':
    case 'WISH_SAVE':
    case 'WISH_PREVIEW':
    case 'WISH_TOGGLE':
    case 'WISH_DELETE':
    case 'WISH_CATEGORY_CREATE':
      return reduceWish(state, action);
    case 'WISH_BOARD_ADD':
    case 'WISH_BOARD_PLACE':
    case 'WISH_BOARD_UPDATE':
    case 'WISH_BOARD_REMOVE':
    case 'WISH_BOARD_VIEW':
      return reduceWishBoard(state, action);
    case 'MOMENTS_CAPTURE':
    case 'MOMENT_SAVE':
    case 'MOMENT_ANSWER':
    case 'MOMENT_DELETE':
    case 'MOMENT_FROM_MESSAGE':
    case 'MEMORY_ADD':
    case 'MEMORY_SAVE':
    case 'MEMORIES_SAVE':
    case 'MEMORY_CAPTION':
    case 'MEMORY_DELETE':
      return reduceMemory(state, action, reducer);

    // The calendar, and dates for two
    case 'EVENT_SAVE':
    case 'EVENT_DELETE':
    case 'EVENT_PREVIEW':
    case 'CALENDAR_REMINDER':
    case 'CALENDAR_REMINDERS':
    case 'CALENDAR_TICK':
      return reduceDialogueCalendar(state, action);
    case 'DATE_SURPRISE_CREATE':
      return reduceDateSurprise(state, action);
    case 'DATE_SESSION_START':
    case 'DATE_SESSION_FINISH':
      return reduceDateSession(state, action);

    // Activities
    case 'SCENARIO_START':
    case 'QUESTION_SEND':
    case 'SCENARIO_PROPOSE':
    case 'SCENARIO_NEXT':
    case 'SCENARIO_ANSWER':
    case 'SCENARIO_SKIP':
      return reducePairSessions(state, action, reducer);
    case 'DAILY_TASK_TICK':
    case 'TASK_ENSURE':
    case 'TASK_COMPLETE':
      return reduceTask(state, action);
    case 'ACTIVITY_START':
    case 'GAME_COMPLETE':
    case 'PRACTICE_COMPLETE':
      return reduceActivity(state, action, reducer);

    // What a person likes, has seen, and has begun to write
    case 'ACTIVITY_FAVORITE_TOGGLE':
    case 'DATE_SAVE':
    case 'SPARK_SEEN':
      return reduceFavourites(state, action);
    case 'SPARK_ADULT': {
      const next = reduceFavourites(state, action);
      return next === state || action.choice !== 'blocked'
        ? next
        : leaveAdultGames(next, action.now ?? serverNow());
    }
    case 'QUESTION_DRAFT':
      return saveQuestionDraft(state, action);
    case 'SUGGESTION_DISMISS':
      return dismissSuggestion(state, action);
    case 'BROWSE_HINT_SEEN':
      // `true`: the person has seen the hint already. `undefined`: there is no hint of this kind.
      if (state.browseHints[action.kind] !== false) return state;
      return { ...state, browseHints: { ...state.browseHints, [action.kind]: true } };
    case 'TIER':
      return typeof action.tier === 'string' ? { ...state, activityTier: action.tier } : state;

    // Games
    case 'TABLE_GAME_START':
    case 'TABLE_GAME_JOIN':
    case 'TABLE_GAME_CLOSE':
    case 'TABLE_GAME_WAGER_DONE':
    case 'TABLE_GAME_REMATCH':
    case 'TABLE_GAME_MOVE':
    case 'TABLE_GAME_DRAW':
    case 'TABLE_GAME_NEXT':
    case 'TABLE_GAME_ALIAS':
    case 'TABLE_GAME_WISH':
      return reduceTableGame(state, action, reducer);
    case 'GUESS_START':
    case 'GUESS_JOIN':
    case 'GUESS_READY':
    case 'GUESS_CHOOSE':
    case 'GUESS_NEXT':
    case 'GUESS_CLOSE':
    case 'GUESS_WAGER_DONE':
      return reduceGuessGame(state, action);
    case 'GAME_CREATE':
    case 'ALIAS_WORDS_SAVE':
      return reduceOwnGames(state, action);
    case 'LOCAL_GAME_ACTIONS':
      return reduceLocalGames(state, action.actions, reducer);

    // Rewards
    case 'RUBY_VISIT':
      return visitRubies(state, action.now ?? serverNow(), action.utcOffsetMinutes);
    case 'HEART_TICK':
      return settleHeart(state, action.now ?? serverNow());

    default:
      // Actions of removed features, and of later versions. The compiler reports any other action without a case above.
      action satisfies RetiredAction;
      return state;
  }
}
