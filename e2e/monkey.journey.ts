import { journey } from './journey';
import { romp } from './monkey/romp';

journey('a monkey on each phone breaks nothing', (around) =>
  romp(around, { seed: 1, steps: 120, time: 12_000, trail: [] }),
);
