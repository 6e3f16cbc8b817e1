import type { DayStamp, Person } from '@/domain/base/common';

/** The task of one day. It keeps its task even when the catalogue would choose another by now. */
export type DailyTaskRecord = {
  day: DayStamp;
  taskId: string;
  createdAt: number;
  /** In the order of completion. */
  completedBy: Person[];
  answers: Partial<Record<Person, string>>;
};
