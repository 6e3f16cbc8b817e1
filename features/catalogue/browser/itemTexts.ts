import { dailyTaskCatalog } from '@/domain/activities/dailyTasks';
import { dates } from '@/domain/activities/texts/builtInDates';
import type { PairState } from '@/domain/records/pairState';
import type { BrowseItem } from '@/features/activities/browse/browseItems';

/** The title of an adult card for people who may not see its own title. */
export const CLOSED_CARD_TITLE = 'Карточка 18+';

export const itemId = (item: BrowseItem): string => (item.kind === 'question' ? item.question.id : item.id);

export const dailyTask = (id: string) => dailyTaskCatalog.find((task) => task.id === id);
export const dateIdea = (id: string) => dates.find((idea) => idea.id === id);

export function itemTitle(item: BrowseItem | undefined): string | undefined {
  switch (item?.kind) {
    case 'question':
      return item.question.prompt;
    case 'game':
      return item.info.title;
    case 'task':
      return dailyTask(item.id)?.title;
    case 'date':
      return dateIdea(item.id)?.title;
    default:
      return undefined;
  }
}

/** The text that is shared along with the title. A question has only its title. */
export function itemText({ customGames }: Pick<PairState, 'customGames'>, item: BrowseItem | undefined) {
  switch (item?.kind) {
    case 'game':
      return customGames.find(({ id }) => id === item.id)?.description ?? item.info.practice;
    case 'task':
      return dailyTask(item.id)?.prompt;
    case 'date':
      return dateIdea(item.id)?.description;
    default:
      return undefined;
  }
}
