import { uptime } from '@/domain/base/clocks';
import { settings } from '@/platform/build/settings';

/**
 * What may be said of a crash: which kind of error, and where in the application's own code. Messages may hold what
 * people wrote, and paths tell of their devices, so neither is ever sent.
 */

export type CrashFrame = {
  filename?: string;
  abs_path?: string;
  function?: string;
  lineno?: number;
  colno?: number;
  in_app?: boolean;
};

export type CrashException = {
  type?: string;
  value?: string;
  stacktrace?: { frames?: CrashFrame[] };
  mechanism?: { type?: string; handled?: boolean };
};

export type CrashEvent = { type?: unknown; level?: unknown; exception?: { values?: unknown } };

export type CrashRecord = {
  level: 'error' | 'fatal';
  exception: { values: CrashException[] };
  /** Crashes with the same fingerprint have the same cause. */
  fingerprint: string[];
};

export const MOST_EXCEPTIONS = 4;
export const MOST_FRAMES = 60;

const HOUR = 3_600_000;
const MOST_AN_HOUR = 30;
const REPEATED_WITHIN = 600_000;
const MOST_FINGERPRINTS = 100;

/** Errors that happen on any device, and are no fault of the application. They are never reported. */
const ordinary = new RegExp(
  `^(?:${[
    'AUTH_SESSION_EXPIRED',
    'ACCOUNT_CHANGED',
    'NETWORK_UNAVAILABLE',
    'REFRESH_CANCELLED',
    'USER_CANCELLED',
    'AbortError',
    'NotAllowedError',
    'Failed to fetch',
    'Network request failed',
    'Load failed',
    'The operation was aborted\\.?',
    'The user aborted a request\\.?',
    'ResizeObserver loop limit exceeded',
    'ResizeObserver loop completed with undelivered notifications\\.?',
  ].join('|')})$`,
  'i',
);

/** Throttles crashes: so many an hour, and the same one only once in a while. */
export function createCrashFilter(now: () => number = uptime) {
  let hour = { since: now(), count: 0 };
  /** When a crash was last let through, by its fingerprint. */
  const passed = new Map<string, number>();

  return (event: CrashEvent): CrashRecord | undefined => {
    const record = sanitizedCrashEvent(event);
    if (!record) return undefined;
    const time = now();
    if (time - hour.since >= HOUR) hour = { since: time, count: 0 };
    const key = JSON.stringify(record.fingerprint);
    const last = passed.get(key);
    if (hour.count >= MOST_AN_HOUR || (last !== undefined && time - last < REPEATED_WITHIN)) return undefined;

    const [oldest] = passed.keys();
    if (oldest !== undefined && passed.size >= MOST_FINGERPRINTS) passed.delete(oldest);
    passed.set(key, time);
    hour.count += 1;
    return record;
  };
}

export function sanitizedCrashEvent({ type, level, exception }: CrashEvent): CrashRecord | undefined {
  const values = exception?.values;
  const knownLevel = level === undefined || level === 'error' || level === 'fatal';
  if (type !== undefined || !knownLevel || !Array.isArray(values) || !values.length) return undefined;
  const exceptions: CrashException[] = values.map((value) => value ?? {});
  const isOrdinary = (text: unknown) => typeof text === 'string' && ordinary.test(text);
  if (exceptions.some((each) => isOrdinary(each.value) || isOrdinary(each.type))) return undefined;

  const kept = exceptions.slice(-MOST_EXCEPTIONS).map(safeException);
  const frames = kept
    .flatMap(({ stacktrace }) => stacktrace?.frames ?? [])
    .filter(({ filename }) => filename);
  const culprit = frames.findLast((frame) => frame.in_app !== false) ?? frames.at(-1);
  if (!culprit) return undefined;
  return {
    level: level === 'fatal' ? 'fatal' : 'error',
    exception: { values: kept },
    fingerprint: [
      'pemzo',
      kept.at(-1)?.type ?? '',
      culprit.filename ?? '',
      culprit.function ?? '',
      `${culprit.lineno ?? 0}`,
    ],
  };
}

function safeException({ type, stacktrace, mechanism }: CrashException): CrashException {
  const name = typeof type === 'string' && /^[a-z][\w.$]{0,99}$/i.test(type) ? type : 'Error';
  const frames = stacktrace?.frames;
  return {
    type: name,
    value: `${name} in Pemzo`,
    ...(Array.isArray(frames) && { stacktrace: { frames: frames.slice(-MOST_FRAMES).map(safeFrame) } }),
    mechanism: { type: 'generic', handled: mechanism?.handled !== false },
  };
}

function safeFrame(frame: CrashFrame | null): CrashFrame {
  const { filename, abs_path, function: name, lineno, colno, in_app } = frame ?? {};
  const place = crashCodePath(filename ?? abs_path);
  const isName = typeof name === 'string' && /^[\w.$ <>[\]-]{1,120}$/.test(name);
  return {
    ...(place && { filename: place, abs_path: place }),
    ...(isName && { function: name }),
    ...(isWhole(lineno) && lineno > 0 && { lineno }),
    ...(isWhole(colno) && colno >= 0 && { colno }),
    ...(typeof in_app === 'boolean' && { in_app }),
  };
}

const isWhole = (value: unknown): value is number => Number.isInteger(value);

/** The path of a file of the application's code, without the device's own folders. Undefined for any other file. */
export function crashCodePath(text: unknown): string | undefined {
  if (typeof text !== 'string') return undefined;
  const [path = ''] = text.split(/[?#]/);
  if (/^https?:\/\//i.test(path)) return ownScript(path);
  if (/^[a-z]+:\/\//i.test(path) && !/^(?:app|file):\/\/\//i.test(path)) return undefined;
  const [, source] = /(?:^|\/)((?:src|node_modules)\/[\w@./-]+\.[cm]?[jt]sx?)$/.exec(path) ?? [];
  const [, bundle] = /(?:^|\/)([\w.-]+\.(?:[cm]?js|jsbundle|bundle|hbc))$/.exec(path) ?? [];
  const found = source ?? bundle;
  return found && `app:///${found}`;
}

function ownScript(address: string): string | undefined {
  try {
    const { protocol, username, password, host, origin, pathname } = new URL(address);
    const isOurs = host === new URL(settings.webAddress).host && !username && !password;
    const isScript = /^\/(?:_expo\/static|assets)\/.*\.(?:m?js|bundle)$/.test(pathname);
    return protocol === 'https:' && isOurs && isScript ? origin + pathname : undefined;
  } catch {
    return undefined;
  }
}
