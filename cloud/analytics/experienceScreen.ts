import type { AnalyticsScreen } from './vocabulary';

/** Where a person is: the tab, and what lies over it. */
export type ExperienceView = {
  tab: string;
  share?: unknown;
  profile?: unknown;
  points?: unknown;
  favorites?: unknown;
  sparkMoodOpen?: unknown;
  spaceTarget?: { kind: string } | null;
  browse?: unknown;
  gameId?: unknown;
  dateId?: unknown;
  interestDate?: unknown;
  dateSurpriseId?: unknown;
  taskDay?: unknown;
  catalogueCategory?: unknown;
};

const spaceScreens: Record<string, AnalyticsScreen> = {
  note: 'note',
  wish: 'wish',
  'wish-day': 'wish',
  memory: 'moment',
  calendar: 'calendar',
};

const tabScreens: Record<string, AnalyticsScreen> = {
  chat: 'dialogue',
  games: 'activities',
  play: 'games',
  space: 'records',
};

/** The name of what the person sees: the topmost thing counts. */
export function experienceScreen(view: ExperienceView): AnalyticsScreen {
  if (view.share) return 'share';
  if (view.profile) return 'profile';
  if (view.points) return 'points';
  if (view.favorites) return 'favorites';
  if (view.sparkMoodOpen) return 'mood';
  if (view.spaceTarget) return spaceScreens[view.spaceTarget.kind] ?? 'records';
  if (view.browse) return 'activity_browser';
  if (view.gameId) return 'game';
  if (view.dateId || view.interestDate || view.dateSurpriseId) return 'date';
  if (view.taskDay) return 'daily_task';
  if (view.catalogueCategory) return 'catalogue_category';
  return tabScreens[view.tab] ?? 'activities';
}
