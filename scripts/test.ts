/*
 * Runs the project's checks in waves, one wave after another, and prints a table of the results.
 * Each step takes a script through `run`, and a step is skipped if one that it needs has not
 * passed or the whole run was stopped.
 */
import { command } from './command';
import { run } from './run';

type Step = { name: string; script: string[] };
type Result = { name: string; state: 'passed' | 'failed' | 'not run'; seconds: number };

const npm = (script: string): string[] => ['npm', 'run', '--silent', script];

/** The steps of one wave run side by side. The journeys run alone, since they fail if a screen takes too long. */
const waves: Step[][] = [
  [
    { name: 'types', script: npm('types') },
    { name: 'lint and format', script: npm('lint') },
    { name: 'unit tests', script: npm('unit') },
    { name: 'browser at hand', script: ['node', '--import', 'tsx', 'scripts/provideBrowser.ts'] },
  ],
  [
    { name: 'web build', script: npm('build:web') },
    { name: 'Android bundle', script: npm('build:android') },
  ],
  [{ name: 'browser journeys', script: npm('journeys') }],
];

/**
 * The names must be those of steps in earlier waves: results of the same wave are not yet known
 * when a step begins.
 */
const needed: Record<string, string[]> = { 'browser journeys': ['browser at hand', 'web build'] };

/** A build prints nothing until it is done, and on a busy machine it takes several minutes. */
const longestSilence = 20 * 60_000;

command(async (stopped) => {
  const results: Result[] = [];
  for (const wave of waves) {
    // The results are added in the order of the steps, whichever ends first.
    results.push(...(await Promise.all(wave.map((step) => take(step, results, stopped)))));
  }

  const count = (state: Result['state']) => results.filter((result) => result.state === state).length;
  console.log('');
  for (const { name, state, seconds } of results) {
    console.log(`${name.padEnd(18)}${state.padEnd(10)}${seconds.toFixed(1).padStart(6)} s`);
  }
  console.log(`\n${count('passed')} passed, ${count('failed')} failed, ${count('not run')} skipped`);
  // Skipped steps count against success too.
  if (count('passed') < results.length) process.exitCode = 1;
});

async function take({ name, script }: Step, earlier: Result[], stopped: AbortSignal): Promise<Result> {
  // A needed step that was itself skipped also stops this one. Failed steps that are not needed
  // don't matter.
  const inVain = earlier.some((result) => result.state !== 'passed' && needed[name]?.includes(result.name));
  if (stopped.aborted || inVain) return { name, state: 'not run', seconds: 0 };

  const begin = performance.now();
  const { ok, output } = await run(script, { signal: stopped, quiet: true, longestSilence });
  const state = ok ? 'passed' : 'failed';
  // Output is shown whole and only on failure, so steps running side by side don't mix their
  // lines.
  console.log(ok ? `${name}: passed` : `\n===== ${name}: failed =====\n${output}`);
  return { name, state, seconds: (performance.now() - begin) / 1000 };
}
