import type { Person } from '@/domain/base/common';

export type AgeClass = 'adult' | 'minor' | 'unknown';

/** Whether a person wants to see adult content. What their age allows is a separate question. */
export type AdultChoice = 'ask' | 'allowed' | 'blocked';

export type RecentActivity = {
  /** "question:", "task:" or "game:" and an id. */
  key: string;
  at: number;
};

/** What decides which activities a person is offered: whether they may be for adults, and which the person has seen. */
export type ActivitySpark = {
  adult: Record<Person, AdultChoice>;
  /** Suggestions already seen, oldest first, each once. */
  recent: Record<Person, RecentActivity[]>;
};

export type FavoriteActivity = { kind: 'game' | 'date' | 'checkin'; id: string };

/** A favourite of the pair. `by` is the one who has marked it; absent when both have. */
export type PairFavorite = FavoriteActivity & { by?: Person };

export type MyNuancesAnswer = {
  /** Ids of options. */
  choices: string[];
  /** Answers of one's own, separated by commas or lines. */
  text: string;
};

/** The questionnaire "Мои тонкости", as one person last saved it. */
export type MyNuances = {
  version: 1;
  /** New with every save. */
  revision: string;
  /** Three: what helps the person in hard moments, what gets in the way then, and what they love to do as a couple. */
  answers: MyNuancesAnswer[];
  updatedAt: number;
  /** It was told to the partner whom the person had then. So it isn't for the next one. */
  toPartner?: true;
};

/** On how many days in a row a person has written in the dialogue. */
export type MessageStreak = {
  /** The last day on which they wrote; empty before the first message. */
  day: string;
  count: number;
};
