import { readdirSync } from 'node:fs';
import { join } from 'node:path';

/**
 * A speed as a ratio of two times taken in the same run: how much longer the thing takes than its yardstick.
 * Absolute times would say more about the machine and its other work than about our code.
 */
export type Result = { name: string; ratio: number; limit: number };

type Bench = { run: () => Result[] | Promise<Result[]> };

/** What stands beside the benches. */
const helpers = ['run.ts', 'median.ts'];

/** Runs every bench of this folder, or only those named on the command line. */
async function main(wanted: string[]) {
  const names = readdirSync(__dirname)
    .filter((file) => file.endsWith('.ts') && !helpers.includes(file))
    .map((file) => file.slice(0, -3))
    .filter((name) => wanted.length === 0 || wanted.includes(name))
    .sort();

  const unknown = wanted.filter((name) => !names.includes(name));
  if (unknown.length > 0) throw new Error(`There is no bench called ${unknown.join(' or ')}.`);

  let tooSlow = 0;
  for (const name of names) {
    const bench: Bench = await import(join(__dirname, name));
    for (const result of await bench.run()) {
      const slow = !(result.ratio <= result.limit);
      if (slow) tooSlow += 1;
      const figures = `${result.ratio.toFixed(2).padStart(9)}  limit ${result.limit}`;
      console.log(`${result.name.padEnd(60)}${figures}${slow ? '  TOO SLOW' : ''}`);
    }
  }
  if (tooSlow > 0) process.exitCode = 1;
}

main(process.argv.slice(2));
