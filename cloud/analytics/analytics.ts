import type { Lifecycle } from '@/platform/running/lifecycle';
import type { StoreAction } from '@/store/actions';
import { type AnalyticsProperties, createAnalyticsTracker } from './analyticsTracker';
import type { DiagnosticCode } from './diagnostics';
import { exceptionCodes, isOneOf, type Milestone } from './vocabulary';

/** What the application needs of the client library that sends the measurements. */
export type AnalyticsClient = {
  ready(): Promise<void>;
  capture(event: string, properties: AnalyticsProperties): void;
  screen(name: string, properties: AnalyticsProperties): unknown;
  reset(): void;
  /** Drops what has not been sent yet. */
  forget(): void;
  identify(userId: string): void;
  captureException(error: Error, properties: AnalyticsProperties): void;
  flush(): Promise<unknown>;
};

export type AnalyticsServices = {
  /**
   * Undefined without a key, and then nothing is measured. While the client is being loaded, the events wait for it.
   */
  client?: AnalyticsClient | Promise<AnalyticsClient | undefined>;
  /** Added to every event. */
  properties: AnalyticsProperties;
  watchLifecycle(listener: (state: Lifecycle) => void): void;
  now?(): number;
};

/** How often the registration for push notices has to fail before a failure is reported. */
const PUSH_FAILURES = 3;

/** Measurements for the user who is signed in. Callers needn't wait for them, and never get an error. */
export function createAnalytics({ client, properties, watchLifecycle, now }: AnalyticsServices) {
  let owner: string | null | undefined;
  /** Rises whenever the owner changes. Events that still wait then are dropped, and not sent as the next owner's. */
  let generation = 0;
  let lastScreen: string | undefined;
  let pushFailures = 0;
  let calls: Promise<void> = Promise.resolve();

  /** Calls the client when it is ready, in the order in which things happened. */
  function enqueue(call: (ready: AnalyticsClient) => unknown): void {
    const since = generation;
    calls = calls.then(async () => {
      try {
        const loaded = await client;
        await loaded?.ready();
        if (loaded && generation === since) await call(loaded);
      } catch {
        // A measurement that fails must not disturb anybody, so it is left out.
      }
    });
  }

  const tracker = createAnalyticsTracker(
    {
      capture: (event, own) => enqueue((ready) => ready.capture(event, { ...own, ...properties })),
      screen: (name, own) => enqueue((ready) => ready.screen(name, { ...own, ...properties })),
      reset: () => enqueue((ready) => ready.reset()),
      identify: (userId) => enqueue((ready) => ready.identify(userId)),
    },
    now,
  );

  async function flushAnalytics(): Promise<void> {
    await calls;
    await (await client)?.flush().catch(() => {});
  }

  function reportAnalyticsError(error: unknown, code?: string): void {
    if (!client || !(error instanceof Error)) return;
    const own = { ...(lastScreen && { screen: lastScreen }), ...(code && { diagnostic_code: code }) };
    enqueue((ready) => ready.captureException(error, { ...own, ...properties }));
  }

  if (client) {
    watchLifecycle((state) => {
      tracker.foreground(state === 'active');
      if (state !== 'active') void flushAnalytics();
    });
  }

  return {
    /** Undefined when nothing is measured. */
    tracker: client && tracker,
    flushAnalytics,
    reportAnalyticsError,
    reportRenderCrash: (error: unknown): void => reportAnalyticsError(error),

    setAnalyticsOwner(userId: string | null): void {
      if (userId === owner) return;
      owner = userId;
      generation += 1;
      lastScreen = undefined;
      pushFailures = 0;
      tracker.owner(userId);
    },

    /** To be called when the account is gone. Its events that haven't been sent yet are dropped. */
    forgetAnalytics(): void {
      calls = calls.then(async () => (await client)?.forget()).catch(() => {});
    },

    trackAnalyticsScreen(name: string): void {
      lastScreen = name;
      if (client) tracker.screen(name);
    },

    trackAnalyticsAction(action: StoreAction): void {
      if (client) tracker.action(action);
    },

    trackAnalyticsMilestone(kind: Milestone): void {
      if (client) tracker.milestone(kind);
    },

    reportAnalyticsDiagnostic(code: DiagnosticCode): void {
      if (code === 'pair_connected' && client) tracker.milestone(code);
      if (!isOneOf(exceptionCodes, code)) return;
      if (code === 'push_registration_failed') {
        pushFailures += 1;
        if (pushFailures < PUSH_FAILURES) return;
      }
      reportAnalyticsError(new Error(code), code);
    },
  };
}

/** Whether the settings name a project of the analytics service. Otherwise nothing is measured. */
export function isAnalyticsConfigured({ key, host }: { key: string; host: string }): boolean {
  return /^phc_[\w-]{10,200}$/.test(key) && /^https:\/\/(?:eu|us)\.i\.posthog\.com\/?$/.test(host);
}
