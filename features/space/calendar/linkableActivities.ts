/*
 * Builds one flat list of choices by mapping catalogue materials and built-in games to the same
 * shape, scenarios first. The adult flag filters only the scenarios, and each call reads the
 * catalogue again.
 */
import { catalogueInfo } from '@/domain/activities/activityInfo';
import { activityCatalog } from '@/domain/activities/builtInGames';
import { currentCatalogue, materialAdult } from '@/domain/catalogue/liveCatalogue';

export const activityCategories = ['Задания', 'Игры', 'Свидания'] as const;

export type ActivityCategory = (typeof activityCategories)[number];

export type LinkableActivity = {
  id: string;
  title: string;
  category: ActivityCategory;
  /** How long the activity takes, such as «20 мин». */
  detail: string;
  icon: string;
};

const plannedGames: Record<string, ActivityCategory> = { 'tic-tac-toe': 'Игры', draw: 'Задания' };

/** The activities that a plan can be for: the scenarios of the catalogue, and two of the games. */
export function linkableActivities(adultAllowed: boolean): LinkableActivity[] {
  const scenarios = currentCatalogue()
    .materials.filter(
      (material) => material.format === 'scenario' && (adultAllowed || !materialAdult(material)),
    )
    .map((material): LinkableActivity => {
      const { id, title, icon, minutes } = catalogueInfo(material);
      // Minutes of 20 give «20 мин»; if they are absent or 0, the text from `catalogueInfo` is
      // shown.
      const detail = material.minutes ? `${material.minutes} мин` : minutes;
      return { id, title, category: material.article ? 'Свидания' : 'Задания', detail, icon };
    });
  const games = activityCatalog.flatMap(({ id, title, minutes, icon }) => {
    // A game without an entry in `plannedGames` yields an empty array, which `flatMap` drops, so
    // new games stay out until listed there.
    const category = plannedGames[id];
    return category ? [{ id, title, category, detail: minutes, icon }] : [];
  });
  return [...scenarios, ...games];
}
