import { runInThisContext } from 'node:vm';

/**
 * The time at which every journey begins, whenever it is run. The day's task and cards depend on the date, and if
 * midnight came during a journey, the intro of the new day would open. `JOURNEY_TIME=2027-01-01T00:30+03:00` tries
 * another time.
 */
const BEGINNING = process.env.JOURNEY_TIME || '2026-12-16T12:00+03:00';

const shift = Date.parse(BEGINNING) - Date.now();
if (Number.isNaN(shift)) throw new Error(`JOURNEY_TIME is no time: ${BEGINNING}`);

/** Moves only the date. Playwright's own clock would take over the timers and the frames as well. */
export const moveClock = (milliseconds: number) =>
  `{ const { now } = Date; Date.now = () => now() + ${milliseconds}; }`;

/**
 * Replaces `Date` by one that begins at `BEGINNING`. A `Proxy` would be shorter, but twenty times as slow, and would
 * distort whatever speed is measured.
 */
export const setClock = `{
  ${moveClock(shift)}
  const Real = Date;
  Date = Object.setPrototypeOf(function Date(...given) {
    if (!new.target) return Real();
    return given.length ? new Real(...given) : new Real(Date.now());
  }, Real);
  Date.prototype = Real.prototype;
}`;

/** Runs a script such as `setClock` in this process, for the journey's own code and its back end. */
export const runHere = (script: string) => void runInThisContext(script);

runHere(setClock);
