import type { DayStamp, Person } from '@/domain/base/common';

/** The last four can no longer be chosen; they live on in records made earlier. */
export type MoodValue =
  | 'Норм'
  | 'На подъёме'
  | 'На нуле'
  | 'Грустно'
  | 'Тревожно'
  | 'Всё бесит'
  | 'Хочу нежности'
  | 'Хочу секса'
  | 'Хочу приключений'
  | 'Скучаю';

export type MoodCare = 'support' | 'space';

/** How a person feels today. The day ends at six in the morning, but the record stays until they set another mood. */
export type MoodRecord = {
  value: MoodValue;
  at: number;
  /** Only with "Грустно", "Всё бесит" and "Тревожно"; older records may carry it on other moods. */
  care?: MoodCare;
  /** The id of the `MoodNeed` that the person has chosen: what they wish for in this mood, such as support. */
  need?: string;
  /** The UTC offset of the person's clock in minutes, since the day ends by their clock. Older records lack it. */
  offset?: number;
};

/**
 * Something that the pair could do together, wherever it comes from. A "task" is named by its day, or by
 * "catalog:" and the task's id; a "check" is an item (`itemId`) of the note `id`.
 */
export type MaterialReference = {
  kind: 'wish' | 'check' | 'date' | 'event' | 'memory' | 'task' | 'game';
  id: string;
  itemId?: string;
};

export type MoodProposalStatus =
  'pending' | 'accepted' | 'alternative' | 'declined' | 'completed' | 'expired';

/** What one partner has proposed to do together, to suit both moods of the day. Proposals are never removed. */
export type MoodProposal = {
  id: string;
  by: Person;
  /** The mood day, which begins at six in the morning. */
  day: DayStamp;
  /** The moods that it was made for: when either changes, a pending or accepted proposal expires. */
  context: string;
  material: MaterialReference;
  /** A hash of the material's content. If the content changes, a pending or accepted proposal expires. */
  signature: string;
  preparationBy?: Person;
  status: MoodProposalStatus;
  /** Who has confirmed that the two did what was proposed, in the order in which they confirmed it. */
  confirmedBy: Person[];
  createdAt: number;
};

/**
 * Whether a person would like to repeat what the two have done on a mood proposal. There is one entry for each proposal
 * and person.
 */
export type MoodFeedbackEntry = {
  proposalId: string;
  person: Person;
  /** Kind, id and item id of the material, joined by colons. */
  materialKey: string;
  choice: 'repeat' | 'different';
  at: number;
};

/** How many recommendations the pair has skipped since `context` last changed, which names the day and both moods. */
export type MoodRotation = { context: string; index: number };
