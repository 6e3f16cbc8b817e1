import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { run } from 'node:test';
import { spec } from 'node:test/reporters';

const FOLDER = 'e2e/journeys';
/**
 * This journey takes as long as many others together, so it starts first. `node --test` goes by the alphabet, and
 * would leave it to run alone at the end.
 */
const LONGEST = 'week.journey.ts';

const files = readdirSync(FOLDER, { recursive: true, encoding: 'utf8' })
  .filter((path) => path.endsWith('.journey.ts'))
  .sort((a, b) => Number(b.endsWith(LONGEST)) - Number(a.endsWith(LONGEST)) || a.localeCompare(b))
  .map((path) => join(FOLDER, path));

// Without `forceExit`, a journey that was ended while it waits in a loop would keep its process alive for good.
run({ files, concurrency: 4, forceExit: true })
  // Tells when a journey is done. The report below keeps to the order of the files, so it says nothing until the first
  // one, which takes longest, has ended.
  .on('test:complete', ({ name }) => {
    if (name.endsWith('.journey.ts')) console.log(`Done: ${name}`);
  })
  .on('test:fail', () => {
    process.exitCode = 1;
  })
  .compose(new spec())
  .pipe(process.stdout);
