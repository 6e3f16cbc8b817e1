import { activityInfo } from '@/domain/activities/activityInfo';
import type { ActivityInfo } from '@/domain/activities/builtInGames';
import type { DailyTask } from '@/domain/activities/dailyTasks';

/** A task as its intro shows it: with its own texts, and with the adult rating of the game that it belongs to. */
export function taskInfo({
  id,
  gameId = 'question',
  title,
  minutes,
  purpose,
  prompt,
}: DailyTask): ActivityInfo {
  return {
    ...activityInfo(gameId),
    id,
    title,
    minutes,
    purpose,
    icon: 'check-square',
    practice: prompt,
    previewDescription: undefined,
  };
}
