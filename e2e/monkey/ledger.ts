import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { install } from '@/e2e/harness/phone';
import { behindTheScreens } from './sight';

// If a phone loses an action before it is sent, the phone and the server still have the same state, so comparing the
// two doesn't show the loss. That is why the actions in the outbox are noted here.

/**
 * Notes each action once it is written into the outbox, in a place that outlives a reload. An action that was deleted
 * or called off before it was sent is struck out: the outbox stores that as `cancelled`.
 */
const noting = `{
  const put = IDBObjectStore.prototype.put;
  IDBObjectStore.prototype.put = function (value, key) {
    const [, kind] = /^brenta-outbox:[^:]+:[^:]+:(item|cancelled):/.exec(key) ?? [];
    if (kind) this.transaction.addEventListener('complete', () => {
      const { id, action } = JSON.parse(value);
      if (kind === 'item') sessionStorage.setItem('queued:' + id, action.type);
      else sessionStorage.removeItem('queued:' + id);
    });
    return put.call(this, value, key);
  };
}`;

const answered = new WeakMap<Page, Set<string>>();

/**
 * Notes from now on which actions the server has taken.
 *
 * @param types gets the types of these actions
 */
export async function keepBooks(phone: Page, types: Set<string>) {
  const ids = new Set<string>();
  answered.set(phone, ids);
  phone.on('response', (response) => {
    if (!response.ok() || !response.url().includes('/functions/')) return;
    const { operationId, action } = response.request().postDataJSON() ?? {};
    if (!operationId) return;
    ids.add(`queued:${operationId}`);
    for (const { type } of [action, ...(action.actions ?? [])]) types.add(type);
  });
  // An action that is in the outbox already may have been answered before this listened, and would then count as lost.
  // So the outbox has to be empty before `noting` begins.
  while ((await behindTheScreens(phone)).items.length > 0) await pause(50);
  await install(phone, noting);
}

/** The types of the actions that have been in the outbox, and that the server has not taken. */
export async function neverAnswered(phone: Page): Promise<string[]> {
  const noted: [string, string][] = await phone.evaluate('Object.entries(sessionStorage)');
  return noted.flatMap(([id, type]) =>
    id.startsWith('queued:') && !answered.get(phone)?.has(id) ? type : [],
  );
}
