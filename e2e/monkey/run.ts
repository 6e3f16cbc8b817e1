import { withPhones } from '@/e2e/harness/journey';
import { actionKinds } from '@/store/testing/possibleActions';
import { nothingReached, romp } from './romp';

// npm run monkey -- STEPS SEED

/**
 * How many steps one call of `romp` takes at most. A longer run consists of several calls, each with the next seed and
 * a new pair. At the end of each, what the phones have is compared with the server.
 */
const ROMP_STEPS = 1000;
const ROMP_MINUTES = 6;

async function run(steps: number, firstSeed: number) {
  const reached = nothingReached();
  const { pressed, places, actions } = reached;
  for (let seed = firstSeed, done = 0; done < steps; seed += 1) {
    const trail: string[] = [];
    try {
      const plan = {
        seed,
        steps: Math.min(ROMP_STEPS, steps - done),
        time: ROMP_MINUTES * 60_000,
        trail,
        reached,
      };
      await withPhones((journey) => romp(journey, plan), { limit: 2 * ROMP_MINUTES });
    } catch (error) {
      console.error(error);
      process.exitCode = 1;
      // What fails before the first step will do so with every seed.
      if (trail.length === 0) return;
    }
    done += trail.length;
    const seen = `${pressed.size} controls, ${places.size} headings, ${actions.size} types of action`;
    console.log(`Seed ${seed}: ${trail.length} steps. In all ${done} steps, ${seen}.`);
  }
  const unsent = actionKinds.flat().filter((type) => !actions.has(type));
  console.log(`Never sent: ${unsent.join(', ')}.`);
}

const [steps = 2000, seed = 1] = process.argv.slice(2).map(Number);
if (Number.isInteger(steps) && Number.isInteger(seed)) run(steps, seed);
else {
  console.error('Usage: npm run monkey -- STEPS SEED');
  process.exitCode = 2;
}
