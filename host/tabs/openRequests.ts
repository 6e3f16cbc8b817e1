import type { DayStamp, Person } from '@/domain/records/pairState';

/** What the main screen asks the pair's space to open. */
export type SpaceTarget = {
  kind: 'note' | 'wish' | 'wish-day' | 'memory' | 'calendar' | 'saved-moment';
  /** The id of the record, or for "wish-day" of the message that announced the wishes. Empty when none was named. */
  id: string;
  /** The time of the request. It tells a second request for the same record from the first, so that it opens again. */
  serial: number;
  /** Which occurrence of a calendar entry is meant. */
  calendarDay?: DayStamp;
  /** For "wish-day": who added the wishes, on which day, and the ids of those that haven't been deleted. */
  wishAuthor?: Person;
  wishDay?: DayStamp;
  wishIds?: string[];
};

/** "spark" shows today's suggestions. */
export type BrowseSection = 'spark' | 'collection' | 'guess' | 'games' | 'dates';

/** What the activity browser is asked to show. */
export type BrowseRequest = {
  section: BrowseSection;
  /** The item that shows first: "game:" or "date:" and its id. */
  startKey?: string;
  category?: string;
  topic?: string;
  collectionId?: string;
  /** Another number for each request: with a new one, the browser puts its cards together anew. */
  serial: number;
};
