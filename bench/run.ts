import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';

/**
 * A measured value, and the highest that is allowed. Most are ratios of two times taken in the same run: absolute times
 * would say more about the machine and its other work than about our code.
 */
export type Result = { name: string; ratio: number; limit: number };

type Bench = { run: () => Result[] | Promise<Result[]> };

/** Files of this folder that are no benches. */
const helpers = ['run.ts', 'median.ts'];

/**
 * Runs every bench of this folder, or only those named on the command line. Answers false if one was too slow or broke.
 */
async function main(wanted: string[]): Promise<boolean> {
  const names = readdirSync(__dirname)
    .filter((file) => file.endsWith('.ts') && !helpers.includes(file))
    .map((file) => file.slice(0, -3))
    .filter((name) => wanted.length === 0 || wanted.includes(name))
    .sort();

  const unknown = wanted.filter((name) => !names.includes(name));
  if (unknown.length > 0) throw new Error(`There is no bench called ${unknown.join(' or ')}.`);

  const [first, second] = names;
  if (first && !second) return runHere(first);
  const failed = names.filter((name) => !runApart(name));
  console.log(failed.length > 0 ? `\nFailed: ${failed.join(', ')}.` : '\nAll are within their limits.');
  return failed.length === 0;
}

/**
 * Runs a bench in a process of its own: it isn't disturbed by what others have left in memory, and when it breaks the
 * others go on.
 */
function runApart(name: string): boolean {
  const command = [...process.execArgv, __filename, name];
  return spawnSync(process.execPath, command, { stdio: 'inherit' }).status === 0;
}

async function runHere(name: string): Promise<boolean> {
  const bench: Bench = await import(join(__dirname, name));
  const results = await bench.run();
  const holds = ({ ratio, limit }: Result) => ratio <= limit;
  for (const result of results) {
    const figures = `${result.ratio.toFixed(2).padStart(9)}  limit ${result.limit}`;
    console.log(`${result.name.padEnd(84)}${figures}${holds(result) ? '' : '  TOO SLOW'}`);
  }
  return results.every(holds);
}

// A process that has nothing left to wait for ends without a word, also in the middle of a bench. So it counts as
// failed until `main` says that all is well.
process.exitCode = 1;
main(process.argv.slice(2)).then((well) => {
  if (well) process.exitCode = 0;
});
