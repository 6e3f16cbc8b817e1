import { journey } from '@/e2e/harness/journey';
import { romp } from '@/e2e/monkey/romp';

// A slow machine gets through fewer steps, and that is no failure.
journey('a monkey on each phone breaks nothing', (around) =>
  romp(around, { seed: 1, steps: 250, time: 40_000, trail: [] }),
);
