import type { Page } from 'playwright-core';
import { frameTimes } from '@/e2e/harness/frames';
import type { Member } from '@/e2e/harness/pair';
import { press } from '@/e2e/harness/people';
import { field, openDialogue } from '@/e2e/steps/dialogue';
import { visibleChatMessages } from '@/store/dialogue/visibleMessages';
import { median } from './median';
import { startAnew, withOldPair } from './pairs/oldPair';
import type { Result } from './run';

const READ_BACK = 1000;

/**
 * Notes which rows React has drawn. React tells its developer tools of every commit, and this stands in for those
 * tools. In React's tree, the first bit of `flags` says that a component was called, and an unchanged `child` that
 * everything below was left as it was.
 */
const watchRows = `
  window.drawnRows = new Set();
  const visit = (fiber) => {
    for (; fiber; fiber = fiber.sibling) {
      const props = fiber.memoizedProps, before = fiber.alternate;
      const isRow = props?.routes && props.message && 'startsDay' in props;
      if (isRow && (!before || fiber.flags & 1)) drawnRows.add(props.message.id);
      if (!isRow && (!before || fiber.child !== before.child)) visit(fiber.child);
    }
  };
  window.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: (_id, root) => window.watchesRows && visit(root.current),
  }`;

/** Checks that the dialogue is as fast after years of messages as in a new pair. */
export function run(): Promise<Result[]> {
  return withOldPair(async ({ anna, boris, past }, { newPair }) => {
    const { messages } = past;
    // The new pair gets the newest messages of the old one, and the sessions that their cards show, so that both
    // phones show the same.
    const newest = { messages: messages.slice(-50), scenarioSessions: past.scenarioSessions.slice(-5) };
    const young = await newPair({ state: (state) => ({ ...state, ...newest }) });
    const short = await young.anna.openPhone();
    const long = await anna.openPhone();
    await long.addInitScript(watchRows);

    const ratios: number[] = [];
    for (let round = 0; round < 5; round += 1) ratios.push((await opening(long)) / (await opening(short)));
    await short.close();
    await anna.until(
      ({ chatRead }) => chatRead.me[messages.findLast(({ from }) => from === 'partner')?.id ?? ''],
    );
    const { typing, sending, receiving } = await drawnRows(long, boris);
    const { frame, mounted } = await readBack(long, visibleChatMessages(past).at(-READ_BACK)?.id);
    return [
      { name: 'opening the dialogue with 23,000 messages / with 50', ratio: median(ratios), limit: 1.5 },
      { name: 'rows drawn by typing', ratio: typing, limit: 0 },
      { name: 'rows drawn by a sent message', ratio: sending, limit: 3 },
      { name: 'rows drawn by a received message', ratio: receiving, limit: 3 },
      {
        name: 'a frame of reading 1,000 messages back / a 60th of a second',
        ratio: frame / (1000 / 60),
        limit: 1.1,
      },
      { name: 'most rows mounted on that way', ratio: mounted, limit: 120 },
    ];
  });
}

/** How many ms pass from the tap to the frame with the messages, for the first time after a start. */
async function opening(phone: Page): Promise<number> {
  await startAnew(phone);
  await phone.evaluate(`addEventListener('click', () => {
    const start = performance.now();
    window.opened = new Promise((done) => requestAnimationFrame(function next() {
      if (document.querySelector('[data-row]')) setTimeout(() => done(performance.now() - start));
      else requestAnimationFrame(next);
    }));
  }, { capture: true, once: true })`);
  await openDialogue(phone);
  return phone.evaluate('opened');
}

async function drawnRows(phone: Page, partner: Member) {
  const drawnBy = async (work: () => Promise<unknown>) => {
    await phone.waitForTimeout(1000);
    await phone.evaluate('drawnRows.clear(); window.watchesRows = true');
    await work();
    await phone.waitForTimeout(1500);
    return phone.evaluate<number>('window.watchesRows = false; drawnRows.size');
  };
  const typing = await drawnBy(() => field(phone).pressSequentially('Скоро буду'));
  const sending = await drawnBy(() => press(phone, 'Отправить сообщение'));
  const receiving = await drawnBy(() => partner.say('Жду'));
  if (!sending || !receiving) throw new Error('The rows are not being counted.');
  return { typing, sending, receiving };
}

/** Scrolls back by some 3,600 points a second, like a strong fling that never slows down. */
async function readBack(phone: Page, oldestId?: string) {
  let mounted = 0;
  const times = await frameTimes(phone, async () => {
    mounted = await phone.evaluate(`new Promise((done, failed) => {
      const list = document.querySelector('[data-testid=dialogue-messages]');
      list.dispatchEvent(new WheelEvent('wheel'));
      setTimeout(() => failed(new Error('The history has not gone on.')), 180000);
      let most = 0;
      requestAnimationFrame(function next() {
        list.scrollTop -= 60;
        most = Math.max(most, list.querySelectorAll('[data-row]').length);
        if (list.querySelector('[data-row="${oldestId}"]')) done(most);
        else requestAnimationFrame(next);
      });
    })`);
  });
  return { frame: times.reduce((sum, time) => sum + time, 0) / times.length, mounted };
}
