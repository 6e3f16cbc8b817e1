import { fieldsOf, isFiniteNumber, isPerson, isRecord, isText } from '@/domain/base/shapes';
import { validDate } from '@/domain/calendar/calendarRules';
import type { DayStamp } from '@/domain/records/pairState';
import type { DailyTaskRecord } from '@/domain/records/tasks';
import { soundFields } from '@/store/restoreRecords';

/** Reads daily tasks from a state that an older version has stored. Not in use so far: see `store/hydrate.ts`. */

/** The stored records of daily tasks, by day. A record without a `taskId` is dropped. */
export function restoreDailyTasks(stored: unknown): Record<DayStamp, DailyTaskRecord> {
  const tasks: Record<DayStamp, DailyTaskRecord> = {};
  for (const [day, value] of Object.entries(fieldsOf(stored))) {
    if (!validDate(day) || !isRecord(value) || !isText(value.taskId)) continue;
    const { taskId, createdAt, completedBy } = value;
    tasks[day] = {
      day,
      taskId,
      createdAt: isFiniteNumber(createdAt) ? createdAt : 0,
      completedBy: Array.isArray(completedBy) ? [...new Set(completedBy.filter(isPerson))] : [],
      answers: soundFields<DailyTaskRecord['answers']>(value.answers, { me: isText, partner: isText }),
    };
  }
  return tasks;
}
