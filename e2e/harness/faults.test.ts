/*
 * Checks which refused requests `noteFaults` excuses, by sending made-up responses through a plain
 * event emitter in place of a page.
 */
import { EventEmitter } from 'node:events';
import { noteFaults } from './faults';

const HOUR = 60 * 60_000;

/**
 * Only the middle part is read, so the others are filler. `exp` counts in seconds, hence the
 * division by 1000.
 */
const tokenUntil = (end: number) =>
  `Bearer a.${Buffer.from(JSON.stringify({ exp: Math.floor(end / 1000) })).toString('base64url')}.c`;

// An hour either way keeps the outcome clear of the test's own running time. Uploads carry their
// end in the path, in milliseconds.
test.each([
  ['a token that has run out', 401, tokenUntil(Date.now() - HOUR), '/functions/v1/brenta', true],
  ['a token that is still good', 401, tokenUntil(Date.now() + HOUR), '/functions/v1/brenta', false],
  ['no token', 401, undefined, '/functions/v1/brenta', false],
  ['an old token, but for another reason', 400, tokenUntil(Date.now() - HOUR), '/functions/v1/brenta', false],
  ['an upload that came too late', 400, undefined, `/media/upload/${Date.now() - HOUR}/x/a.png`, true],
  ['an upload that came in time', 400, undefined, `/media/upload/${Date.now() + HOUR}/x/a.png`, false],
])('a refusal of %s', (_of, status, authorization, path, isExcused) => {
  const page = new EventEmitter();
  const faults = noteFaults(page as never);
  const url = () => `http://localhost${path}`;
  const request = () => ({ url, headers: () => ({ authorization }) });
  page.emit('response', { status: () => status, url, request });
  expect(faults).toEqual(isExcused ? [] : [expect.stringContaining(`status of ${status}`)]);
});
