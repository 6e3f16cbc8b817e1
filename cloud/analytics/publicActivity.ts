import { activityCatalog } from '@/domain/activities/builtInGames';
import { dailyTaskCatalog } from '@/domain/activities/dailyTasks';
import { dates } from '@/domain/activities/texts/builtInDates';
import { catalogueMaterial, guessCollectionOf } from '@/domain/catalogue/liveCatalogue';
import { questionPool } from '@/domain/recommendation/questionPool';

/** An activity that came with the application. Measurements name only these, and none that people or an AI wrote. */
export type PublicActivity = {
  id: string;
  kind: 'question' | 'activity' | 'game' | 'task' | 'date';
  /** False for games that have no end, such as "truth-or-dare". */
  completable: boolean;
};

export type FindActivity = (id: unknown) => PublicActivity | undefined;

const builtInGames = ['tic-tac-toe', 'truth-or-dare', 'draw', 'wish-cards-dark-1', 'wish-cards-dark-2'];
const endingGames = ['tic-tac-toe', 'draw'];

/** Made only once, so that a question is still known after an update of the catalogue has removed it. */
let questionIds: ReadonlySet<string> | undefined;

function isPoolQuestion(id: string): boolean {
  questionIds ??= new Set(questionPool({ customGames: [] }).map((question) => question.id));
  return questionIds.has(id);
}

const has = (list: readonly { id: string }[], id: string) => list.some((entry) => entry.id === id);

export function publicActivity(id: unknown): PublicActivity | undefined {
  if (typeof id !== 'string') return undefined;
  const found = (kind: PublicActivity['kind'], completable = true) => ({ id, kind, completable });

  const material = catalogueMaterial(id);
  if (material?.date) return found('date');
  if (material) return found(material.format === 'scenario' ? 'activity' : 'question');
  if (builtInGames.includes(id) && has(activityCatalog, id)) return found('game', endingGames.includes(id));
  if (guessCollectionOf(id)) return found('game');
  if (isPoolQuestion(id)) return found('question');
  if (has(dailyTaskCatalog, id)) return found('task');
  return has(dates, id) ? found('date') : undefined;
}
