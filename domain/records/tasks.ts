import type { DayStamp, Person } from '@/domain/base/common';

/** The task that a day was given. `taskId` stays, even when the day would get another task from a newer catalogue. */
export type DailyTaskRecord = {
  day: DayStamp;
  taskId: string;
  createdAt: number;
  /** In the order of completion. */
  completedBy: Person[];
  answers: Partial<Record<Person, string>>;
};
