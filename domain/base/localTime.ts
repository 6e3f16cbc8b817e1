import { serverNow } from './clocks';
import { twoDigits } from './numbers';

/**
 * The only place that knows a time zone. Rules that need the local day or the clock on the wall ask here
 * and never a `Date`: the back end reduces the actions of people who live in other zones than its own.
 *
 * Times are milliseconds since 1970 in UTC. Nothing here throws: an impossible time gives NaN parts and
 * empty texts, an impossible day gives the time NaN.
 */

import type { DayStamp } from './common';

const MINUTE = 60_000;
const DAY = 86_400_000;

type Zone = { name: string; offsetAt: (time: number) => number };

export type LocalParts = {
  year: number;
  /** 1 to 12. */
  month: number;
  day: number;
  /** 0 is Sunday. */
  weekday: number;
  hour: number;
  minute: number;
  second: number;
  millisecond: number;
};

/** Null stands for the zone of the device. */
let chosenZone: Zone | null = null;

/**
 * Runs `work` with the local time of a named zone (an unknown name counts as UTC). Holds for the
 * synchronous call only: what `work` continues after a wait is back in the zone of the device.
 */
export function withTimeZone<T>(zone: string, work: () => T): T {
  const previous = chosenZone;
  chosenZone = namedZone(zone) ?? UTC;
  try {
    return work();
  } finally {
    chosenZone = previous;
  }
}

/** The name of the zone in force, such as "Europe/Moscow". */
export function currentTimeZone(): string {
  return chosenZone?.name ?? deviceZoneName();
}

export function validTimeZone(value: unknown): value is string {
  return typeof value === 'string' && value.length <= 100 && namedZone(value) !== null;
}

/** Minutes east of UTC. Whole after 1972; before that some zones had odd seconds. */
export function utcOffset(time: number = serverNow()): number {
  return offsetAt(time) / MINUTE;
}

export function localParts(time: number = serverNow()): LocalParts {
  const wall = new Date(time + offsetAt(time));
  return {
    year: wall.getUTCFullYear(),
    month: wall.getUTCMonth() + 1,
    day: wall.getUTCDate(),
    weekday: wall.getUTCDay(),
    hour: wall.getUTCHours(),
    minute: wall.getUTCMinutes(),
    second: wall.getUTCSeconds(),
    millisecond: wall.getUTCMilliseconds(),
  };
}

export function dayStamp(time: number = serverNow()): DayStamp {
  return dayText(time + offsetAt(time));
}

/** Quicker than to compare the `dayStamp` of both times. */
export const onOneDay = (time: number, other: number): boolean =>
  Math.floor((time + offsetAt(time)) / DAY) === Math.floor((other + offsetAt(other)) / DAY);

/** The local clock at a time as HH:MM, the way messages show it. */
export function localClock(time: number = serverNow()): string {
  const { hour, minute } = localParts(time);
  return Number.isNaN(hour) ? '' : `${twoDigits(hour)}:${twoDigits(minute)}`;
}

/** How a day becomes a time: at noon no change of the clocks can move it to a neighbouring day. */
export function noonOfDay(day: DayStamp): number {
  return timeOnDay(day, '12:00');
}

/**
 * The time at which local clocks show HH:MM on a day. One that is skipped when clocks go forward moves on by the
 * length of the gap; one that comes twice when they go back means the first. NaN when either text has another form.
 */
export function timeOnDay(day: DayStamp, clock: string): number {
  const [, hour, minute] = /^(\d\d):(\d\d)$/.exec(clock) ?? [];
  return timeOfWallClock(utcMidnight(day) + (Number(hour) * 60 + Number(minute)) * MINUTE);
}

/** The day that many days later, or earlier when negative. Empty for a text that is no day. */
export function addDays(day: DayStamp, days: number): DayStamp {
  return dayText(utcMidnight(day) + days * DAY);
}

const russianFormats = new Map<string, Intl.DateTimeFormat>();

/**
 * A time as Russian text in the zone in force, with the options of `Intl.DateTimeFormat` (all but those
 * about zones). The formatters themselves work in UTC and get the time moved by the offset: making one is
 * slow on phones, and this way a handful serves every zone.
 */
export function formatLocal(
  time: number,
  options: Omit<Intl.DateTimeFormatOptions, 'timeZone' | 'timeZoneName'>,
): string {
  const wall = time + offsetAt(time);
  if (Number.isNaN(new Date(wall).getTime())) return '';
  const key = JSON.stringify(options);
  let format = russianFormats.get(key);
  if (!format) {
    format = new Intl.DateTimeFormat('ru-RU', { ...options, timeZone: 'UTC' });
    russianFormats.set(key, format);
  }
  return format.format(wall);
}

function offsetAt(time: number): number {
  return chosenZone ? chosenZone.offsetAt(time) : deviceOffset(time);
}

function timeOfWallClock(wall: number): number {
  const before = offsetAt(wall - DAY);
  const after = offsetAt(wall + DAY);
  if (before === after) return wall - before;
  // The clocks change nearby. Of two fitting times the earlier one has the larger offset.
  for (const offset of [Math.max(before, after), Math.min(before, after)]) {
    if (offsetAt(wall - offset) === offset) return wall - offset;
  }
  return wall - before;
}

function utcMidnight(day: DayStamp): number {
  const [, year, month, date] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(day) ?? [];
  return new Date(0).setUTCFullYear(Number(year), Number(month) - 1, Number(date));
}

function dayText(wall: number): DayStamp {
  const date = new Date(wall);
  if (Number.isNaN(date.getTime())) return '';
  const year = String(date.getUTCFullYear()).padStart(4, '0');
  return `${year}-${twoDigits(date.getUTCMonth() + 1)}-${twoDigits(date.getUTCDate())}`;
}

// The zone of the device. Its offset is read from `Date` each time: that is quick, and it is right at once
// when the phone moves to another zone.

/** From this time on, every zone differs from UTC by whole minutes. */
const WHOLE_MINUTES = Date.UTC(1972, 5, 1);

function deviceOffset(time: number): number {
  const date = new Date(time);
  if (time >= WHOLE_MINUTES) return 0 - date.getTimezoneOffset() * MINUTE;
  // `getTimezoneOffset` cuts off the seconds.
  const midnight = new Date(0).setUTCFullYear(date.getFullYear(), date.getMonth(), date.getDate());
  const clock = (date.getHours() * 60 + date.getMinutes()) * MINUTE + date.getSeconds() * 1000;
  return midnight + clock + date.getMilliseconds() - date.getTime();
}

let deviceZone = { name: '', offset: 0, askedAt: Number.NEGATIVE_INFINITY };

/** Stores a text that the next start of the application can read without waiting. */
export type StartMemory = { read: () => string | null; write: (text: string) => void };
let startMemory: StartMemory | undefined;

/**
 * Takes over the name of the device's time zone that an earlier start has stored, if the offsets over the year are
 * still the same. To ask the system for the name would delay the first screen by a tenth of a second.
 */
export function startFromLastZone(memory: StartMemory): void {
  startMemory = memory;
  const [name = '', clocks] = memory.read()?.split(' ') ?? [];
  const now = serverNow();
  if (clocks === clocksOfYear(now)) deviceZone = { name, offset: deviceOffset(now), askedAt: now };
}

function clocksOfYear(now: number): string {
  const year = new Date(now).getUTCFullYear();
  return Array.from({ length: 12 }, (_, month) => deviceOffset(Date.UTC(year, month)) / MINUTE).join();
}

export function askDeviceZone(): void {
  const now = serverNow();
  const asked = new Intl.DateTimeFormat().resolvedOptions().timeZone;
  const name = namedZone(asked) ? asked : 'UTC';
  if (name !== deviceZone.name) startMemory?.write(`${name} ${clocksOfYear(now)}`);
  deviceZone = { name, offset: deviceOffset(now), askedAt: now };
}

/** The name is kept for a minute, or until the offset changes. */
function deviceZoneName(): string {
  const now = serverNow();
  if (deviceOffset(now) !== deviceZone.offset || Math.abs(now - deviceZone.askedAt) > MINUTE) askDeviceZone();
  return deviceZone.name;
}

// Named zones. To learn the offset of one, a date has to be formatted, which is slow on phones. So each zone remembers
// its offset for every second day. If two neighbouring ones are equal, the offset holds in between, too: no zone has
// ever changed its clocks and changed them back within three days.

const STRETCH = 2 * DAY;
/** The offset that a zone has at this time is used for all earlier times, too: there were no zones then. */
const FIRST_TIME = Date.UTC(1800, 0, 1);
/** The end of what a `Date` can hold. */
const LAST_TIME = 8.64e15;

const UTC: Zone = { name: 'UTC', offsetAt: () => 0 };
const namedZones = new Map<string, Zone>();

function namedZone(name: string): Zone | null {
  // UTC needs no formatter, and to make the first one takes long on phones.
  if (name === UTC.name) return UTC;
  const known = namedZones.get(name);
  if (known) return known;
  const zone = openZone(name);
  if (zone) remember(namedZones, name, zone, 200);
  return zone;
}

function openZone(name: string): Zone | null {
  let format: Intl.DateTimeFormat;
  try {
    const number = 'numeric';
    format = new Intl.DateTimeFormat('en-US', {
      timeZone: name,
      hourCycle: 'h23',
      year: number,
      month: number,
      day: number,
      hour: number,
      minute: number,
      second: number,
    });
  } catch {
    return null;
  }

  const ask = (time: number): number => {
    const [month = 1, day = 1, year = 0, hour = 0, minute = 0, second = 0] = (
      format.format(time).match(/\d+/g) ?? []
    ).map(Number);
    // Some engines write midnight as 24:00 of the same day.
    return Date.UTC(year, month - 1, day, hour % 24, minute, second) - Math.floor(time / 1000) * 1000;
  };

  const edges = new Map<number, number>();
  const offsetAtEdge = (index: number): number => {
    let offset = edges.get(index);
    if (offset === undefined) {
      offset = ask(Math.min(index * STRETCH, LAST_TIME));
      remember(edges, index, offset, 1000);
    }
    return offset;
  };
  /** For each stretch in which the offset changes: the first moment with the new one, found by a binary search. */
  const changes = new Map<number, number>();
  const changeWithin = (index: number, before: number): number => {
    let change = changes.get(index);
    if (change === undefined) {
      let last = index * STRETCH;
      let first = last + STRETCH;
      while (first - last > 1000) {
        const middle: number = last + Math.floor((first - last) / 2000) * 1000;
        if (ask(middle) === before) last = middle;
        else first = middle;
      }
      change = first;
      remember(changes, index, change, 1000);
    }
    return change;
  };

  return {
    name,
    offsetAt: (time) => {
      if (Number.isNaN(new Date(time).getTime())) return Number.NaN;
      const index = Math.floor(Math.max(time, FIRST_TIME) / STRETCH);
      const before = offsetAtEdge(index);
      const after = offsetAtEdge(index + 1);
      return before === after || time < changeWithin(index, before) ? before : after;
    },
  };
}

/** Keeps a cache small whatever it is asked: a full one starts anew. */
function remember<K, V>(cache: Map<K, V>, key: K, value: V, limit: number): void {
  if (cache.size >= limit) cache.clear();
  cache.set(key, value);
}
