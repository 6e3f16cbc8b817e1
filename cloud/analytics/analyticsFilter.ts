import { uptime } from '@/domain/base/clocks';
import { isFlag, isUuid } from '@/domain/base/shapes';
import {
  type CrashException,
  type CrashFrame,
  createCrashFilter,
  MOST_EXCEPTIONS,
  MOST_FRAMES,
} from './crashFilter';
import type { FindActivity } from './publicActivity';
import {
  analyticsActions,
  analyticsScreens,
  exceptionCodes,
  isOneOf,
  materialKinds,
  metrics,
  milestones,
} from './vocabulary';

type Properties = Record<string, unknown>;

export type AnalyticsEvent = { event: string; properties?: Properties; uuid?: string; timestamp?: Date };

const MINUTE = 60_000;
const DAY = 86_400_000;
const MOST_A_MINUTE = 120;
const MOST_A_DAY = 3000;

/** What the client library calls itself. */
const LIBRARY = 'posthog-react-native';
const BROWSER_SCRIPT = 'web:javascript';
const scriptRuntimes = [BROWSER_SCRIPT, 'node:javascript', 'hermes'] as const;

const isVersion = (value: unknown) => typeof value === 'string' && /^\d[\w.+-]{0,49}$/.test(value);
const isScreen = (value: unknown) => isOneOf(analyticsScreens, value);

/** Properties that any event may have, each with the test that it has to pass. */
const common: Record<string, (value: unknown) => boolean> = {
  distinct_id: isUuid,
  $session_id: isUuid,
  $device_id: isUuid,
  $anon_distinct_id: isUuid,
  $lib_version: isVersion,
  $app_version: isVersion,
  $app_build: isVersion,
  app_version: isVersion,
  $lib: (value) => value === LIBRARY,
  platform: (value) => isOneOf(['ios', 'android', 'web'], value),
  $is_identified: isFlag,
  $process_person_profile: isFlag,
  screen: isScreen,
};

/**
 * Makes the filter that every event passes before it leaves the device. The filter copies only what is known to be
 * harmless into a new event, and drops events of a kind that it doesn't know.
 */
export function createAnalyticsFilter(
  projectKey: string,
  publicActivity: FindActivity,
  now: () => number = uptime,
) {
  const filterCrash = createCrashFilter(now);
  const minute = { length: MINUTE, most: MOST_A_MINUTE, since: now(), count: 0 };
  const day = { length: DAY, most: MOST_A_DAY, since: now(), count: 0 };

  function isWithinLimits(event: string): boolean {
    const time = now();
    const windows = [minute, day];
    for (const window of windows) {
      if (time - window.since >= window.length) Object.assign(window, { since: time, count: 0 });
    }
    // `$identify` passes whatever the limits: without it, the events after a sign-in would belong to nobody.
    if (event !== '$identify' && windows.some(({ count, most }) => count >= most)) return false;
    for (const window of windows) window.count += 1;
    return true;
  }

  return ({ event, properties: incoming = {}, uuid, timestamp }: AnalyticsEvent): AnalyticsEvent | null => {
    const { token, distinct_id } = incoming;
    if (token !== undefined && token !== projectKey) return null;
    if (distinct_id !== undefined && !isUuid(distinct_id)) return null;
    const own = ownProperties(event, incoming, filterCrash, publicActivity);
    if (!own || !isWithinLimits(event)) return null;

    const shared = Object.entries(common).filter(([name, accepts]) => accepts(incoming[name]));
    const isTime = timestamp instanceof Date && !Number.isNaN(timestamp.getTime());
    return {
      event,
      properties: {
        $geoip_disable: true,
        $ip: '0.0.0.0',
        ...(token !== undefined && { token }),
        ...Object.fromEntries(shared.map(([name]) => [name, incoming[name]])),
        ...own,
      },
      ...(isUuid(uuid) && { uuid }),
      ...(isTime && { timestamp }),
    };
  };
}

/** The properties that only this kind of event has, or undefined when the event must not be sent. */
function ownProperties(
  event: string,
  incoming: Properties,
  filterCrash: ReturnType<typeof createCrashFilter>,
  publicActivity: FindActivity,
): Properties | undefined {
  const { action, metric, kind, from_screen } = incoming;
  switch (event) {
    case '$identify':
      return isUuid(incoming.$anon_distinct_id) ? {} : undefined;
    case '$screen': {
      const screen = incoming.$screen_name;
      if (!isScreen(screen)) return undefined;
      return {
        $screen_name: screen,
        screen,
        ...(isScreen(from_screen) && { from_screen }),
        ...duration(incoming, 'previous_duration_ms'),
      };
    }
    case 'action_submitted':
      return isOneOf(analyticsActions, action) ? { action } : undefined;
    case 'activity_metric': {
      const activity = publicActivity(incoming.material_id);
      if (!activity || !isOneOf(metrics, metric)) return undefined;
      if (metric === 'completed' && !activity.completable) return undefined;
      return {
        material_id: activity.id,
        material_kind: activity.kind,
        can_complete: activity.completable,
        metric,
      };
    }
    case 'material_viewed':
      return isOneOf(materialKinds, kind) ? { kind } : undefined;
    case 'milestone':
      return isOneOf(milestones, kind) ? { kind } : undefined;
    case 'app_opened':
    case 'app_backgrounded':
      return duration(incoming, 'duration_ms');
    case '$exception':
      return exceptionProperties(incoming, filterCrash);
    default:
      return undefined;
  }
}

function duration(incoming: Properties, name: string): Properties {
  const value = incoming[name];
  if (typeof value !== 'number' || !Number.isFinite(value)) return {};
  return { [name]: Math.min(DAY, Math.max(0, Math.round(value))) };
}

type SentFrame = CrashFrame & { platform?: unknown; chunk_id?: unknown };

function exceptionProperties(
  { $exception_list, $exception_level, diagnostic_code }: Properties,
  filterCrash: ReturnType<typeof createCrashFilter>,
): Properties | undefined {
  const incoming: CrashException[] = Array.isArray($exception_list) ? $exception_list : [];
  const code = isOneOf(exceptionCodes, diagnostic_code) ? diagnostic_code : undefined;
  const values = code ? incoming.map((each) => ({ ...each, type: `PemzoDiagnostic_${code}` })) : incoming;
  const level = $exception_level === 'fatal' ? 'fatal' : 'error';
  const crash = filterCrash({ level, exception: { values } });
  if (!crash) return undefined;

  const kept = values.slice(-MOST_EXCEPTIONS);
  return {
    $exception_list: crash.exception.values.map((exception, index) => {
      const sent: SentFrame[] = kept[index]?.stacktrace?.frames?.slice(-MOST_FRAMES) ?? [];
      const frames = exception.stacktrace?.frames ?? [];
      return {
        ...exception,
        stacktrace: { type: 'raw', frames: frames.map((frame, at) => withOrigin(frame, sent[at])) },
      };
    }),
    $exception_level: crash.level,
    $exception_fingerprint: code ?? JSON.stringify(crash.fingerprint),
    ...(code && { diagnostic_code: code }),
  };
}

/** One line of a crash's call stack, with what the analytics service needs to find that line in the source. */
function withOrigin(frame: CrashFrame, { platform, chunk_id }: SentFrame = {}): SentFrame {
  return {
    ...frame,
    platform: isOneOf(scriptRuntimes, platform) ? platform : BROWSER_SCRIPT,
    ...(isUuid(chunk_id) && { chunk_id }),
  };
}
