import type { Page } from 'playwright-core';
import { samplePicture } from '@/e2e/harness/files';
import type { Journey } from '@/e2e/harness/journey';
import { messages, openDialogue } from '@/e2e/steps/dialogue';
import { agreesWithServer, overhear } from './agreement';
import { createDice } from './dice';
import { type Monkey, makeMove, reconnect, SCREEN } from './moves';
import { look } from './sight';
import { findWayOut } from './wayOut';

export type Romp = {
  seed: number;
  /** Of both phones together. */
  steps: number;
  /** It stops after so many milliseconds, also with steps left. */
  time: number;
  /** Gets a line for each step. */
  trail: string[];
  /** What earlier romps have pressed is less likely in this one. */
  pressed?: Monkey['pressed'];
};

const SHOWN_STEPS = 40;
const ofLostConnection = /net::ERR_|Failed to fetch|^WebSocket connection/;

/**
 * Two phones of a new pair do whatever the dice say, one with motion and one without. The seed fixes the throws,
 * not what shows when each is made: to bring a fault about again, follow the steps that the failure prints.
 */
export async function romp(journey: Journey, { seed, steps, time, trail, pressed = new Map() }: Romp) {
  const faults: string[] = [];
  const pair = await journey.newPair({ viewport: SCREEN });
  // A reload breaks off what is under way, too.
  journey.expectError(ofLostConnection);

  const monkeys = await Promise.all(
    Object.entries(pair).map(async ([name, member], index): Promise<Monkey> => {
      const moving = (seed + index) % 2 === 0;
      const phone = await member.openPhone({ reducedMotion: moving ? 'no-preference' : 'reduce' });
      overhear(phone);
      watch(phone, (fault) => faults.push(`${name}: ${fault}`));
      const tell = (what: string) => trail.push(`${name}${moving ? ', with motion,' : ''} ${what}`);
      const { pushedNotices } = journey;
      return {
        phone,
        member,
        dice: createDice(`${seed}:${name}`),
        pressed,
        online: true,
        pushedNotices,
        tell,
      };
    }),
  );

  async function onBoth(work: (monkey: Monkey) => Promise<unknown>) {
    await Promise.all(monkeys.map((monkey) => work(monkey).catch((error) => faults.push(error.message))));
    if (faults.length === 0) return;
    throw new Error(
      [`Seed ${seed}, after these steps:`, ...trail.slice(-SHOWN_STEPS), ...faults].join('\n  '),
    );
  }

  const end = Date.now() + time;
  await onBoth(async (monkey) => {
    while (faults.length === 0 && trail.length < steps && Date.now() < end) {
      const sight = await look(monkey.phone);
      if (sight.crashed) throw new Error('The crash screen shows.');
      await makeMove(monkey, sight);
    }
  });

  await onBoth(async (monkey) => {
    await reconnect(monkey);
    await findWayOut(monkey);
  });
  await onBoth(({ phone, member }) => agreesWithServer(phone, member));
  // The screens are alive as well, and not only the storage behind them.
  await pair.anna.say('Ну и денёк');
  await onBoth(async ({ phone, member }) => {
    await findWayOut({ phone, tell() {} });
    await messages(await openDialogue(phone), 'Ну и денёк').waitFor({ state: 'attached' });
    await agreesWithServer(phone, member);
  });
}

/** Answers what the system would ask, and reports faults at once, while the steps that led there are the last. */
function watch(phone: Page, report: (fault: string) => void) {
  // Each of these may come too late: the page has been loaded again by then.
  const late = () => {};
  phone.on('filechooser', (chooser) =>
    chooser.setFiles(samplePicture({ width: 90, height: 120 })).catch(late),
  );
  phone.on('popup', (page) => page.close().catch(late));
  phone.on('pageerror', (error) => report(error.stack ?? error.message));
  phone.on('console', (message) => {
    if (message.type() === 'error' && !ofLostConnection.test(message.text())) report(message.text());
  });
  phone.on('response', async (response) => {
    if (response.status() < 400) return;
    const asked = response.request().postData()?.slice(0, 1500) ?? response.url();
    report(`the server answered ${response.status()} ${await response.text().catch(late)} to ${asked}`);
  });
}
