import type { StoreAction } from '@/store/actions';

/** Every word that measurements may use. What is not here is never sent. */

export const analyticsScreens = [
  'dialogue',
  'activities',
  'games',
  'records',
  'profile',
  'points',
  'favorites',
  'catalogue_category',
  'activity_browser',
  'game',
  'date',
  'daily_task',
  'mood',
  'share',
  'wish',
  'note',
  'calendar',
  'moment',
  'onboarding_welcome',
  'onboarding_profile',
  'onboarding_photo',
  'onboarding_birthday',
  'onboarding_features',
  'onboarding_celebration',
  'onboarding_pair',
  'onboarding_notifications',
  'login',
  'signup',
] as const;
export type AnalyticsScreen = (typeof analyticsScreens)[number];

const actionNames = {
  TABLE_GAME_START: 'game_start',
  GUESS_START: 'game_start',
  TABLE_GAME_CLOSE: 'game_exit',
  GUESS_CLOSE: 'game_exit',
  ACTIVITY_START: 'activity_start',
  SCENARIO_START: 'activity_start',
  QUESTION_SEND: 'activity_start',
  GAME_COMPLETE: 'activity_complete',
  PRACTICE_COMPLETE: 'activity_complete',
  INVITE_COMPLETE: 'activity_complete',
  TASK_COMPLETE: 'daily_task_complete',
  DATE_SESSION_START: 'date_start',
  DATE_SESSION_FINISH: 'date_finish',
  MOOD_SAVE: 'mood_save',
  WISH_ADD: 'wish_create',
  WISH_TOGGLE: 'wish_toggle',
  EVENT_SAVE: 'plan_save',
} as const satisfies Partial<Record<StoreAction['type'], string>>;
export type AnalyticsAction = (typeof actionNames)[keyof typeof actionNames];

export function analyticsAction({ type }: Pick<StoreAction, 'type'>): AnalyticsAction | undefined {
  return Object.hasOwn(actionNames, type) ? actionNames[type as keyof typeof actionNames] : undefined;
}

export const analyticsActions: readonly AnalyticsAction[] = Object.values(actionNames);

export const milestones = ['auth_succeeded', 'onboarding_completed', 'pair_connected'] as const;
export type Milestone = (typeof milestones)[number];

export const materialKinds = ['question', 'game', 'task', 'date'] as const;
export type MaterialKind = (typeof materialKinds)[number];

export const metrics = ['view', 'participated', 'completed'] as const;
export type Metric = (typeof metrics)[number];

/** The diagnostic codes that the analytics service gets as exceptions. */
export const exceptionCodes = [
  'sync_rejected',
  'outbox_unreadable',
  'cache_write_failed',
  'push_registration_failed',
] as const;

export const isOneOf = <Word extends string>(words: readonly Word[], value: unknown): value is Word =>
  words.includes(value as Word);
