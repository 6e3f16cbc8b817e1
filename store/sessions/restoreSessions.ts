/*
 * Rebuilds sessions from untyped data, both the stored list and the single session that
 * `startSession` is given. Each field is checked on its own, then defaults fill the gaps in title,
 * time, answers and index. The cards are checked as one list, because the index, the answers and
 * the times all refer to them.
 */
import {
  fields,
  isFiniteNumber,
  isId,
  isPerson,
  isRecord,
  isText,
  isWritten,
  listOf,
  oneOf,
  optional,
  whole,
} from '@/domain/base/shapes';
import type { MaterialCard } from '@/domain/catalogue/types';
import type { ScenarioSession, SessionAnswers } from '@/domain/records/sessions';
import { restoreRecords, soundFields } from '@/store/restoreRecords';

export function restoreSessions(stored: unknown): ScenarioSession[] {
  return restoreRecords(stored, restoreSession);
}

const hasCardShape = fields({
  id: isId,
  prompt: isWritten,
  answerFormat: optional(isText),
  actionLabel: optional(isText),
  options: optional(listOf(isText)),
  answerSuggestions: optional(listOf(isText)),
  ideaSourceId: optional(isText),
  reactionSourceId: optional(isText),
  personLabels: optional(fields({ me: isText, partner: isText })),
});

/** Answers and skipped steps go by the ids of the cards, so each has to have its own. */
function areCards(value: unknown): value is [MaterialCard, ...MaterialCard[]] {
  // An empty list is refused because the type promises a first card, and because the limit on
  // `index` in `restoreSession` would come out as -1.
  if (!Array.isArray(value) || value.length === 0 || !value.every(hasCardShape)) return false;
  // Cards with the ids a, b, a give a set of 2 against a length of 3, so the whole list is
  // refused, not just the second a.
  return new Set(value.map(({ id }) => id)).size === value.length;
}

/**
 * Either person may be missing, as a step that waits for the partner holds one answer only.
 */
const areAnswers = (value: unknown): value is SessionAnswers =>
  isRecord(value) && Object.values(value).every(fields({ me: optional(isText), partner: optional(isText) }));

const areTimes = (value: unknown): value is ScenarioSession['answeredAt'] =>
  isRecord(value) &&
  Object.values(value).every(fields({ me: optional(isFiniteNumber), partner: optional(isFiniteNumber) }));

/** Reads a session from any version of the application, and adds missing fields. Undefined if it has no valid cards. */
export function restoreSession(value: unknown): ScenarioSession | undefined {
  const {
    id,
    gameId,
    cards,
    index = 0,
    ...more
  } = soundFields<ScenarioSession>(value, {
    id: isText,
    gameId: isText,
    title: isText,
    createdAt: isFiniteNumber,
    cards: areCards,
    index: whole(0),
    answers: areAnswers,
    answeredAt: areTimes,
    changedAt: areTimes,
    activityKind: oneOf('question', 'task'),
    interaction: oneOf('one-way'),
    organizer: isPerson,
    invitedBy: isPerson,
    taskDay: isText,
    taskId: isText,
    rewardGameId: isText,
    catalogueId: isText,
    sourceQuestionId: isText,
    questionCategory: isText,
    revealAt: isFiniteNumber,
    skippedSteps: (steps) => isRecord(steps) && Object.values(steps).every(listOf(isPerson)),
    agreementProposal: fields({ text: isText, revision: whole(1), by: isPerson }),
    endedAt: isFiniteNumber,
    cancelledAt: isFiniteNumber,
    agreementDeclinedAt: isFiniteNumber,
    awardedPoints: fields({ me: isFiniteNumber, partner: isFiniteNumber }),
    answerPreload: fields({ person: isPerson }),
  });
  // An empty `id` is refused like a missing one, while an empty `gameId` passes.
  if (!id || gameId === undefined || !cards) return undefined;
  // The defaults stand before `more`, so that stored values win over them. An index past the end
  // moves back to the last card: with 3 cards, a stored 7 becomes 2.
  return {
    title: '',
    createdAt: 0,
    answers: {},
    ...more,
    id,
    gameId,
    cards,
    index: Math.min(index, cards.length - 1),
  };
}
