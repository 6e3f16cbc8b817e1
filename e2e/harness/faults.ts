import type { Page, Response } from 'playwright-core';

/**
 * Notes what goes wrong on a page: its crashes, the errors in its console, and what the server refuses. A refusal only
 * because `passTime` came while the request was under way is no fault: the application asks again.
 */
export function noteFaults(page: Pick<Page, 'on'>): string[] {
  const faults: string[] = [];
  page.on('pageerror', (error) => faults.push(error.stack ?? error.message));
  page.on('console', (message) => {
    // The console names refusals, too, but not the token that a request had.
    if (message.type() !== 'error' || message.text().startsWith('Failed to load resource: the server'))
      return;
    faults.push(`${message.text()} (${message.location().url})`);
  });
  page.on('response', (response) => {
    if (response.status() < 400 || permittedUntil(response) <= Date.now()) return;
    faults.push(`The server responded with a status of ${response.status()} (${response.url()})`);
  });
  return faults;
}

/**
 * The end of the permission that a refused request came with, or NaN if the refusal has another reason. Permissions are
 * good for an hour or more, so they only run out when a journey moves the clocks.
 */
function permittedUntil(refusal: Response): number {
  const request = refusal.request();
  if (refusal.status() === 400) return Number(/\/media\/upload\/(\d+)\//.exec(request.url())?.[1]);
  const [, claims] = /^Bearer [^.]+\.([^.]+)\./.exec(request.headers().authorization ?? '') ?? [];
  if (refusal.status() !== 401 || !claims) return Number.NaN;
  return 1000 * JSON.parse(Buffer.from(claims, 'base64url').toString()).exp;
}
