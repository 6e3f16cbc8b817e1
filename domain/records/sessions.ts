import type { DayStamp, Person } from '@/domain/base/common';
import type { MaterialCard, QuestionCategoryId } from '@/domain/catalogue/types';
import type { AwardedPoints } from './rewards';

/** The text of an agreement, which `by` has written and both confirm. A confirmation names the `revision` it is for. */
export type AgreementProposal = { text: string; revision: number; by: Person };

/** By card id. An answer is final once both have given theirs. */
export type SessionAnswers = Record<string, Partial<Record<Person, string>>>;

/**
 * Cards that the partners answer one after the other: a single question, a written task of the day, or an
 * activity of several steps. It keeps copies of its cards, so changes of the catalogue don't reach it.
 */
export type ScenarioSession = {
  id: string;
  /** What is played: a material or a game, "single-question:" and a question, or "task:" and a task. */
  gameId: string;
  title: string;
  createdAt: number;
  cards: MaterialCard[];
  index: number;
  answers: SessionAnswers;
  /** By card id, when each answer was given. Older versions didn't note it. */
  answeredAt?: Record<string, Partial<Record<Person, number>>>;
  /** By card id, when each person has last reworded their answer or taken it back. */
  changedAt?: Record<string, Partial<Record<Person, number>>>;
  /** Absent: an activity of several steps. */
  activityKind?: 'question' | 'task';
  /** Only the organiser answers, and the partner gets the answer as an ordinary message. */
  interaction?: 'one-way';
  /** Who answers a one-way session, and proposes the wording of agreements. When absent: `invitedBy`, else "me". */
  organizer?: Person;
  invitedBy?: Person;
  /** Set when the session is the task of a day: that day. */
  taskDay?: DayStamp;
  taskId?: string;
  /** The material or game that counts as done and is rewarded, where that isn't `gameId`. */
  rewardGameId?: string;
  catalogueId?: string;
  sourceQuestionId?: string;
  questionCategory?: QuestionCategoryId;
  /** The answers to the first card stay hidden until this time, which was chosen when the session was started. */
  revealAt?: number;
  /** By card id, who has skipped the card. */
  skippedSteps?: Record<string, Person[]>;
  agreementProposal?: AgreementProposal;
  /** Set with every end: completed, skipped or declined. */
  endedAt?: number;
  /** Set as well when the session was skipped or its agreement declined. */
  cancelledAt?: number;
  agreementDeclinedAt?: number;
  awardedPoints?: AwardedPoints;
  /** Set while a phone hides the answer of the partner (`person`), because its user's own answer isn't sent yet. */
  answerPreload?: { person: Person };
};
