import type { LifecycleWatch } from '@/cloud/client/foregroundPolling';
import { serverNow } from '@/domain/base/clocks';
import type { KeyValueStore } from '@/platform/storage/storageTypes';
import type { CloudCall, DiagnosticEvent } from '@/store/functionContract';

/** All codes that `reportDiagnostic` can send to the server. Nothing that a person wrote is ever sent with them. */
export const diagnosticCodes = [
  'js_error',
  'render_error',
  'unhandled_rejection',
  'sync_retry',
  'sync_rejected',
  'outbox_unreadable',
  'cache_write_failed',
  'push_registration_failed',
  'signed_in',
  'pair_connected',
  'mood_saved',
  'activity_proposed',
] as const;

export type DiagnosticCode = (typeof diagnosticCodes)[number];

export type DiagnosticServices = {
  call: CloudCall;
  storage: Pick<KeyValueStore, 'getItem' | 'setItem'>;
  platform: string;
  /** The revision of the build. Whatever doesn't look like one is reported as "unknown". */
  release: unknown;
  reportAnalyticsDiagnostic(code: DiagnosticCode): void;
  watchLifecycle: LifecycleWatch['watchLifecycle'];
  watchUncaughtErrors(listener: (fatal: boolean) => void): void;
  now?(): number;
};

const ONCE_IN = 60_000;
const MOST_EVENTS = 80;

export const diagnosticsKey = (userId: string) => `brenta-diagnostics:${userId}`;

export function diagnosticEvent(
  code: DiagnosticCode,
  platform: string,
  fatal = false,
  release: unknown = 'unknown',
  at = serverNow(),
): DiagnosticEvent {
  const isRelease = typeof release === 'string' && /^[a-z\d][\w.-]{0,29}$/i.test(release);
  return {
    code,
    platform: ['ios', 'android', 'web'].includes(platform) ? platform : 'unknown',
    fatal: Boolean(fatal),
    release: isRelease ? release : 'unknown',
    at,
  };
}

/**
 * Reports codes to the server. Until it has them, they are stored on the device, by user. Callers never get an error.
 */
export function createDiagnostics(services: DiagnosticServices) {
  const { call, storage, platform, release, now = serverNow } = services;
  let owner: string | null = null;
  /** Rises with every `setDiagnosticOwner`. Events that were read before that are no longer sent. */
  let generation = 0;
  /** When each code was last reported. */
  const reported = new Map<DiagnosticCode, number>();
  let writes: Promise<void> = Promise.resolve();
  let sending = false;
  let installed = false;

  const read = async (userId: string): Promise<DiagnosticEvent[]> =>
    JSON.parse((await storage.getItem(diagnosticsKey(userId))) ?? '[]');

  /** Changes the stored events of a user, one change after the other. A change that fails is left out. */
  function rewrite(userId: string, change: (events: DiagnosticEvent[]) => DiagnosticEvent[]): Promise<void> {
    writes = writes
      .then(async () => storage.setItem(diagnosticsKey(userId), JSON.stringify(change(await read(userId)))))
      .catch(() => {});
    return writes;
  }

  async function flushDiagnostics(): Promise<void> {
    const [userId, since] = [owner, generation];
    if (!userId || sending) return;
    sending = true;
    try {
      await writes;
      const events = await read(userId);
      if (!events.length || generation !== since) return;
      await call('diagnostics', { events }, userId);
      // The stored list may have changed during the call, so the sent events are found in it by their content.
      const sent = new Set(events.map((event) => JSON.stringify(event)));
      await rewrite(userId, (stored) => stored.filter((event) => !sent.has(JSON.stringify(event))));
    } catch {
      // The events stay on the device, and are sent the next time.
    } finally {
      sending = false;
    }
  }

  function reportDiagnostic(code: DiagnosticCode, fatal = false): void {
    const at = now();
    if (!owner || at - (reported.get(code) ?? Number.NEGATIVE_INFINITY) < ONCE_IN) return;
    reported.set(code, at);
    services.reportAnalyticsDiagnostic(code);
    const event = diagnosticEvent(code, platform, fatal, release, at);
    void rewrite(owner, (events) => [...events, event].slice(-MOST_EVENTS)).then(flushDiagnostics);
  }

  return {
    reportDiagnostic,
    flushDiagnostics,

    setDiagnosticOwner(userId: string | null): void {
      owner = userId;
      generation += 1;
      reported.clear();
      if (userId) void flushDiagnostics();
    },

    installDiagnostics(): void {
      if (installed) return;
      installed = true;
      services.watchUncaughtErrors((fatal) => reportDiagnostic('js_error', fatal));
      services.watchLifecycle((state) => {
        if (state === 'active') void flushDiagnostics();
      });
    },
  };
}
