import { useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { serverNow } from '@/domain/base/clocks';
import type { DayStamp } from '@/domain/base/common';
import { currentTimeZone, dayStamp } from '@/domain/base/localTime';
import { watchLifecycle } from './lifecycle';

const MINUTE = 60_000;

/**
 * The time for a render. It moves on at every full step and when the person comes back to the application, so it
 * is up to one step behind: a record made just now may be younger than it. Handlers ask `serverNow()` themselves.
 *
 * @param step in milliseconds
 */
export function useNow(step: number = MINUTE): number {
  const clock = useMemo(() => createClock(step), [step]);
  return useSyncExternalStore(clock.subscribe, clock.now);
}

/** The local day. Renders again only when it is another one. */
export function useToday(): DayStamp {
  return useSyncExternalStore(watchMinutes, dayStamp);
}

/** The name of the zone in which the device is. Renders again when it is another one. */
export function useTimeZone(): string {
  return useSyncExternalStore(watchMinutes, currentTimeZone);
}

/** The local day on which the person has opened the application or come back to it. Midnight doesn't change it. */
export function useVisitDay(): DayStamp {
  const [day, setDay] = useState(() => dayStamp());
  useEffect(() => watchLifecycle((state) => state === 'active' && setDay(dayStamp())), []);
  return day;
}

/** Whether this time has come, to the second. Renders again only when it does. */
export function useReached(time: number | undefined): boolean {
  const reached = () => time !== undefined && serverNow() >= time;
  return useSyncExternalStore(time === undefined ? watchNothing : watchSeconds, reached);
}

const watchNothing = () => () => {};
const watchSeconds = (listener: () => void) => watchSteps(1000, listener);

// For the day and the time zone. The phone's clock and zone may be changed at any moment, so it isn't enough to look
// at midnight.
const watchMinutes = (listener: () => void) => watchSteps(MINUTE, listener);

function createClock(step: number) {
  let time = serverNow();
  return {
    now: () => time,
    subscribe(listener: () => void) {
      const tick = () => {
        time = serverNow();
        listener();
      };
      // A step may have passed since the render.
      if (Math.floor(serverNow() / step) !== Math.floor(time / step)) tick();
      return watchSteps(step, tick);
    },
  };
}

/**
 * Calls the listener at every full second, minute or other `step` (in milliseconds), until the returned function is
 * called. Timers stand still in the background, so it is also called when the person comes back to the application.
 */
function watchSteps(step: number, listener: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const wait = () => {
    timer = setTimeout(tick, step - (serverNow() % step));
  };
  const tick = () => {
    clearTimeout(timer);
    wait();
    listener();
  };
  wait();
  const stop = watchLifecycle((state) => state === 'active' && tick());
  return () => {
    clearTimeout(timer);
    stop();
  };
}
