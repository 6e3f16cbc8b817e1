import { setTimeout as pause } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import type { Page } from 'playwright-core';
import { snapshotKey, storedSnapshot } from '@/cloud/account/snapshotCache';
import { withTimeZone } from '@/domain/base/localTime';
import type { ChatScope } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import type { Member } from '@/e2e/harness/pair';
import { PATIENCE, ZONE } from '@/e2e/harness/phone';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { unreadChatCount } from '@/store/dialogue/readMarks';
import { reducer } from '@/store/reducer';
import { neverAnswered } from './ledger';
import { behindTheScreens, stored } from './sight';

/** Waits until the server has all that was done on the phone, and the phone shows and keeps what the server has. */
export async function agreesWithServer(phone: Page, member: Member) {
  for (const end = Date.now() + PATIENCE; ; await pause(250)) {
    // A comparison may itself take long, so only one that began after the end counts as a failure.
    const late = Date.now() > end;
    const found = await disagreement(phone, member);
    if (!found) return;
    if (late) throw new Error(`The phone of "${member.person}" ${found}`.slice(0, 1500));
  }
}

async function disagreement(phone: Page, member: Member): Promise<string | undefined> {
  const { state: shown, items } = await behindTheScreens(phone);
  if (items.length > 0) return `has not sent ${JSON.stringify(items[0])}`;
  const lost = await neverAnswered(phone);
  if (lost.length > 0) return `has dropped ${lost.join(', ')} from its outbox`;

  const told = await ask(member, shown.chatPage?.scope ?? {});
  const now = Date.now();
  const onScreen =
    difference(shared(shown, now), shared(told, now), 'state') ??
    difference(linesOf(shown, shown.chatPage?.ids), await dialogueFor(member, shown, told), 'dialogue');
  if (onScreen) return `shows something else than the server has in ${onScreen}`;

  const copy = memoryStorage(await stored(phone, snapshotKey(member.id)));
  const kept = (await storedSnapshot(copy, member.id)).snapshot?.state;
  const inStorage = difference(kept && shared(kept, now), shared(told, now), 'state');
  return inStorage && `keeps something else than the server has in ${inStorage}`;
}

const ask = async (member: Member, chatScope: ChatScope): Promise<PairState> =>
  (await member.call('state', { chatScope })).state;

/** How many of the newest messages the server sends with each state. */
const TAIL = 50;

/** The parts of a state that have to be the same on a phone and on the server. */
function shared(state: PairState, now: number) {
  // Some values change by themselves as time passes, so both states are brought to the same moment.
  const timed = withTimeZone(ZONE, () =>
    reducer(reducer(state, { type: 'HEART_TICK', now }), { type: 'MOOD_TICK', now }),
  );
  const { messages, chatRead, chatPage, wishBoardView, activitySpark, ...rest } = timed;
  // After a search or a jump to an older message, a phone holds more of the newest ones than the server sends.
  const tail = chatPage?.tail.slice(-TAIL);
  return {
    ...rest,
    adult: activitySpark.adult,
    tail: linesOf(state, tail),
    // Which of the newest messages this person has read. The partner's marks aren't compared, since they may reach a
    // phone later.
    marks: tail?.map((id) => chatRead[state.activePerson][id]),
    pins: chatPage?.pins,
    unread: unreadChatCount(state),
    dialogueRevision: chatPage?.revision,
  };
}

/** The messages that the phone should hold: those of the server, from the first one that the phone holds to the end. */
async function dialogueFor(member: Member, shown: PairState, told: PairState) {
  const [first] = shown.chatPage?.ids ?? [];
  let page = told;
  let lines = linesOf(page, page.chatPage?.ids);
  while (page.chatPage?.older && !lines.some(({ id }) => id === first)) {
    page = await ask(member, { anchor: lines[0]?.id, direction: 'older' });
    // The older page also contains the message that was its `anchor`, so that message is left out of the newer `lines`.
    lines = [...linesOf(page, page.chatPage?.ids), ...lines.slice(1)];
  }
  const start = lines.findIndex(({ id }) => id === first);
  return start < 0 ? lines : lines.slice(start);
}

const linesOf = ({ messages }: PairState, ids: string[] = []) =>
  ids.map((id) => ({ id, ...messages.find((message) => message.id === id) }));

function difference(own: unknown, told: unknown, path: string): string | undefined {
  if (isDeepStrictEqual(own, told)) return undefined;
  if (!hasParts(own) || !hasParts(told)) {
    return `${path}: ${JSON.stringify(own)} against ${JSON.stringify(told)}`;
  }
  return Object.keys({ ...own, ...told })
    .map((key) => difference(own[key], told[key], `${path}.${key}`))
    .find(Boolean);
}

const hasParts = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;
