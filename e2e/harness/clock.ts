import { runInThisContext } from 'node:vm';

/**
 * When every journey begins, whenever it is run: the day's task and selections are drawn by the date, and a day
 * that turns in the middle of a story brings its intro. `JOURNEY_TIME=2027-01-01T00:30+03:00` tries another.
 */
const BEGINNING = process.env.JOURNEY_TIME || '2026-12-16T12:00+03:00';

const shift = Date.parse(BEGINNING) - Date.now();
if (Number.isNaN(shift)) throw new Error(`JOURNEY_TIME is no time: ${BEGINNING}`);

/** Moves only the date. Playwright's own clock would take over the timers and the frames as well. */
export const moveClock = (milliseconds: number) =>
  `{ const { now } = Date; Date.now = () => now() + ${milliseconds}; }`;

/**
 * Puts a `Date` in place that begins at `BEGINNING`. A `Proxy` would be shorter, but makes each date twenty times as
 * slow, and so whatever is measured.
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

/** Runs a script on the clock of this process, in which the journey's own code and its back end run. */
export const runHere = (script: string) => void runInThisContext(script);

runHere(setClock);
