import { uptime } from '@/domain/base/clocks';
import type { StoreAction } from '@/store/actions';
import type { PublicActivity } from './publicActivity';
import {
  type AnalyticsScreen,
  analyticsAction,
  analyticsScreens,
  isOneOf,
  type Metric,
  materialKinds,
  milestones,
} from './vocabulary';

export type AnalyticsProperties = Record<string, string | number>;

export type AnalyticsSink = {
  capture(event: string, properties: AnalyticsProperties): void;
  screen(name: string, properties: AnalyticsProperties): void;
  /** Forgets the user, so that the events that follow are not theirs. */
  reset(): void;
  identify(userId: string): void;
};

const REPEATED_WITHIN = 1000;
const MOST_MATERIALS = 150;
const MOST_OCCASIONS = 1000;

/** Makes events of what happens in the application, and leaves out what only repeats itself. */
export function createAnalyticsTracker(sink: AnalyticsSink, now: () => number = uptime) {
  let currentOwner: string | null | undefined;
  let currentScreen: AnalyticsScreen | undefined;
  /** Since when the person sees this screen, or has been away. */
  let since = now();
  let isForeground = true;
  /** When an event was last sent, by a key that is the same for its repetitions. */
  const sent = new Map<string, number>();
  const occasions = new Set<string>();

  const where = (): AnalyticsProperties => (currentScreen ? { screen: currentScreen } : {});

  function isRepeated(key: string, most = Number.POSITIVE_INFINITY): boolean {
    const time = now();
    const last = sent.get(key);
    if (last !== undefined && time - last < REPEATED_WITHIN) return true;
    if (sent.size > most) sent.clear();
    sent.set(key, time);
    return false;
  }

  return {
    owner(userId: string | null): void {
      if (userId === currentOwner) return;
      // Reset at a start as well, when there is no owner yet: the client may still remember the user of an earlier run.
      if (currentOwner !== null) sink.reset();
      currentOwner = userId;
      if (userId) sink.identify(userId);
      currentScreen = undefined;
      since = now();
      sent.clear();
      occasions.clear();
    },

    screen(name: string): void {
      if (!isOneOf(analyticsScreens, name) || !isForeground || name === currentScreen) return;
      const time = now();
      const previous = currentScreen && { from_screen: currentScreen, previous_duration_ms: time - since };
      sink.screen(name, { screen: name, ...previous });
      currentScreen = name;
      since = time;
    },

    action(action: StoreAction): void {
      const name = analyticsAction(action);
      if (!name || isRepeated(`action:${name}`)) return;
      sink.capture('action_submitted', { action: name, ...where() });
    },

    milestone(kind: string): void {
      if (!isOneOf(milestones, kind) || isRepeated(`milestone:${kind}`)) return;
      sink.capture('milestone', { kind, ...where() });
    },

    material(kind: string, key: string): void {
      if (!isForeground || !isOneOf(materialKinds, kind)) return;
      if (isRepeated(`material:${key}`, MOST_MATERIALS)) return;
      sink.capture('material_viewed', { kind, screen: 'activity_browser' });
    },

    metric(metric: Metric, activity: PublicActivity, key: string): void {
      const occasion = `${metric}:${activity.id}:${key}`;
      if (metric === 'view') {
        if (isRepeated(occasion)) return;
      } else {
        if (occasions.has(occasion)) return;
        if (occasions.size >= MOST_OCCASIONS) occasions.clear();
        occasions.add(occasion);
      }
      sink.capture('activity_metric', { metric, material_id: activity.id, ...where() });
    },

    foreground(active: boolean): void {
      if (active === isForeground) return;
      isForeground = active;
      const time = now();
      if (active) sink.capture('app_opened', where());
      else sink.capture('app_backgrounded', { ...where(), duration_ms: time - since });
      since = time;
    },
  };
}
