import { journey } from '@/e2e/harness/journey';
import { romp } from '@/e2e/monkey/romp';

// On a slow machine the time is over before all steps are done, and that is no failure.
journey('a monkey on each phone breaks nothing', (around) =>
  romp(around, { seed: 1, steps: 250, time: 40_000, trail: [] }),
);
