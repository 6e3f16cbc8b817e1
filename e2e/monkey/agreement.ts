import { setTimeout as pause } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import type { Page } from 'playwright-core';
import { snapshotKey } from '@/cloud/account/snapshotCache';
import type { PairRequest } from '@/cloud/client/functionContract';
import type { OutboxItem } from '@/cloud/outbox/outboxItems';
import type { PairState } from '@/domain/records/pairState';
import type { Member } from '@/e2e/harness/pair';
import { PATIENCE } from '@/e2e/harness/phone';
import { stored } from './sight';

const lastRequests = new WeakMap<Page, Partial<PairRequest>>();

/** To be called before the phone does anything. */
export function overhear(phone: Page) {
  phone.on('request', (request) => {
    const body = request.url().includes('/functions/') ? request.postDataJSON() : undefined;
    if (['bootstrap', 'state', 'action'].includes(body?.operation)) lastRequests.set(phone, body);
  });
}

/** Waits until the phone has sent everything, and holds the state that the server tells its owner. */
export async function agreesWithServer(phone: Page, member: Member) {
  for (const end = Date.now() + PATIENCE; ; await pause(250)) {
    const found = await disagreement(phone, member);
    if (!found) return;
    if (Date.now() > end) throw new Error(`The phone of "${member.person}" ${found}`);
  }
}

async function disagreement(phone: Page, member: Member): Promise<string | undefined> {
  const [unsent] = (await stored<OutboxItem[]>(phone, `brenta-outbox:${member.id}`)) ?? [];
  if (unsent) return `has not sent ${JSON.stringify(unsent).slice(0, 1000)}`;
  const cache = await stored<{ snapshot: { state: PairState } }>(phone, snapshotKey(member.id));
  // What the server tells depends on which part of the dialogue and which games the phone has asked for.
  const { chatScope, gameSessionIds } = lastRequests.get(phone) ?? {};
  const { state } = await member.call('state', { chatScope, gameSessionIds });
  const found = difference(cache && comparable(cache.snapshot.state), comparable(state), 'state');
  return found && `differs from the server in ${found}`;
}

/** How far back a page of the dialogue reaches depends on what the phone knew. Its tail is the same in any reply. */
function comparable({ messages, chatRead, chatPage, ...rest }: PairState) {
  const tail = messages.filter(({ id }) => chatPage?.tail.includes(id) ?? true);
  const marks = tail.map(({ id }) => [chatRead.me[id], chatRead.partner[id]]);
  return { ...rest, tail, marks, pins: chatPage?.pins, dialogueRevision: chatPage?.revision };
}

function difference(own: unknown, told: unknown, path: string): string | undefined {
  if (isDeepStrictEqual(own, told)) return undefined;
  if (!hasParts(own) || !hasParts(told)) {
    return `${path}: ${JSON.stringify(own)} against ${JSON.stringify(told)}`.slice(0, 1000);
  }
  return Object.keys({ ...own, ...told })
    .map((key) => difference(own[key], told[key], `${path}.${key}`))
    .find(Boolean);
}

const hasParts = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;
