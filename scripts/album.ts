import { readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { run } from 'node:test';
import { spec } from 'node:test/reporters';
import { freshBuild } from '@/e2e/harness/freshBuild';
import { layOut } from './contactSheets';

// Runs the journeys, which take a picture of every screen that they open, and lays the pictures side by side. The
// first argument is the size of the screen. Files after it are the only journeys that run:
// npm run album -- 360x640 e2e/journeys/space/*.ts

const [size = '390x844', ...chosen] = process.argv.slice(2);
const folder = join('dist/album', size);

/** Journeys that are left out, since the others show the same screens better. */
const blind = /monkey|doubleTaps|targets|policy|mainScreen/;
const journeys = readdirSync('e2e/journeys', { recursive: true, encoding: 'utf8' })
  .filter((path) => path.endsWith('.journey.ts') && !blind.test(path))
  .map((path) => join('e2e/journeys', path));

rmSync(folder, { recursive: true, force: true });
for (const build of ['web', 'gallery'] as const) freshBuild(build);
process.env.ALBUM = size;
run({ files: chosen.length > 0 ? chosen : journeys, concurrency: 3 })
  .on('end', () => void layOut(folder))
  .compose(new spec())
  .pipe(process.stdout);
