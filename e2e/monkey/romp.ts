import type { Journey } from '@/e2e/harness/journey';
import { ofLostConnection } from '@/e2e/harness/phone';
import { messages } from '@/e2e/steps/dialogue';
import { tapNotice } from '@/e2e/steps/notices';
import { agreesWithServer } from './agreement';
import { cage, unveil, watch } from './cage';
import { createDice } from './dice';
import { createEar } from './ear';
import { keepBooks } from './ledger';
import { type Monkey, makeMove, putAway, recover, SCREEN } from './moves';
import { look } from './sight';
import { livedIn } from './starts';
import { findWayOut } from './wayOut';

export type Romp = {
  seed: number;
  /** How many steps the two phones take in all. */
  steps: number;
  /** It stops after so many milliseconds, also with steps left. */
  time: number;
  /** Gets a line for each step. */
  trail: string[];
  /** What earlier romps have reached. This one adds to it, and prefers controls that they have pressed less. */
  reached?: Reached;
};

/**
 * The controls that were pressed, the headings that were seen, and the types of the actions that the server has
 * taken.
 */
type Reached = { pressed: Monkey['pressed']; places: Set<string>; actions: Set<string> };

export const nothingReached = (): Reached => ({ pressed: new Map(), places: new Set(), actions: new Set() });

const SHOWN_STEPS = 40;

/**
 * A monkey test: two phones do whatever the dice say, one with motion and one without. The same seed may take another
 * course: to bring a fault about again, follow the steps that the failure prints.
 */
export async function romp(journey: Journey, { seed, steps, time, trail, reached = nothingReached() }: Romp) {
  const faults: string[] = [];
  const pair = await journey.newPair({ viewport: SCREEN, state: seed % 4 ? livedIn : undefined });
  // When a phone reloads, it breaks off its requests. The console reports that like a lost connection.
  journey.expectError(ofLostConnection);

  const monkeys = await Promise.all(
    Object.entries(pair).map(async ([name, member], index): Promise<Monkey> => {
      const moving = (seed + index) % 2 === 0;
      const phone = await member.openPhone({ reducedMotion: moving ? 'no-preference' : 'reduce' });
      await cage(phone);
      await keepBooks(phone, reached.actions);
      watch(phone, (fault) => faults.push(`${name}: ${fault}`));
      const impatient = (Math.floor(seed / 2) + index) % 2 === 0;
      const tell = (what: string) => trail.push(`${name}${moving ? ', with motion,' : ''} ${what}`);
      const { pushedNotices } = journey;
      return {
        phone,
        system: await phone.context().newCDPSession(phone),
        member,
        dice: createDice(`${seed}:${name}`),
        pressed: reached.pressed,
        impatient,
        pushedNotices,
        tell,
      };
    }),
  );

  async function onBoth(work: (monkey: Monkey) => Promise<unknown>) {
    await Promise.all(monkeys.map((monkey) => work(monkey).catch((error) => faults.push(error.message))));
    if (faults.length === 0) return;
    await Promise.all(monkeys.map(({ phone }) => unveil(phone)));
    throw new Error(
      [`Seed ${seed}, after these steps:`, ...trail.slice(-SHOWN_STEPS), ...faults].join('\n  '),
    );
  }

  const end = Date.now() + time;
  await onBoth(async (monkey) => {
    const hear = createEar(monkey);
    while (faults.length === 0 && trail.length < steps && Date.now() < end) {
      const sight = await look(monkey.phone);
      reached.places.add(sight.place);
      await hear(sight);
      await makeMove(monkey, sight);
    }
  });

  await onBoth(async (monkey) => {
    await recover(monkey);
    await findWayOut(monkey);
    await putAway(monkey);
  });
  // A notification without data opens the dialogue at its newest messages, whatever the dialogue has shown before.
  await onBoth(({ phone }) => tapNotice(phone, {}));
  await onBoth(({ phone, member }) => agreesWithServer(phone, member));
  await pair.anna.say('Ну и денёк');
  await onBoth(async ({ phone, member }) => {
    await messages(phone, 'Ну и денёк').waitFor({ state: 'attached' });
    await agreesWithServer(phone, member);
  });
}
