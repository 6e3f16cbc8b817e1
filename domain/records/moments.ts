import type { DayStamp, Drawing, Person, Visibility } from '@/domain/base/common';

/** A photo or drawing of the pair. Nearly all are made from messages of the dialogue. */
export type Memory = {
  id: string;
  /** The caption; empty when made from a message. */
  title: string;
  /** For display. Older memories have a day without a year, or "сегодня". */
  date: string;
  isoDate?: DayStamp;
  sourceMessageId?: string;
  /**
   * The photo was taken to be kept as a moment, or sent while its owner had no partner yet. Others were sent to the
   * partner in the dialogue.
   */
  captured?: boolean;
  /** A picture that comes with the application, for memories without a photo or drawing of their own. */
  imageKey: string;
  uri?: string;
  drawing?: Drawing;
  visibility?: Visibility;
  owner?: Person;
  createdAt?: number;
  updatedAt?: number;
};

/** What a saved moment is about. Its fields make the moment's id. */
export type MomentSource = {
  kind: 'own' | 'date' | 'wish' | 'game' | 'question';
  id: string;
  /** Of a question: the card answered. */
  cardId?: string;
  /** Of a table game: the round played. */
  round?: number;
};

/** What the partners want to remember of something they did: their words (`answers`) and photos (`mediaIds`). */
export type SavedMoment = {
  id: string;
  source: MomentSource;
  /** What was asked. Absent for a question of the catalogue that only one partner got: the other isn't told of it. */
  question?: string;
  /** The game or date that the moment is about, since it can't always be looked up by `source`. */
  gameId?: string;
  /** The game or date was for adults. Set when the moment comes into another pair, where that can't be looked up. */
  adult?: boolean;
  /** Both partners answer. */
  paired: boolean;
  /** The title of the wish that the moment is about. */
  title?: string;
  cover?: { imageKey: string; uri?: string };
  answers: Partial<Record<Person, string>>;
  /** Ids of memories. */
  mediaIds: string[];
  createdAt: number;
  isoDate: DayStamp;
  owner: Person;
};
