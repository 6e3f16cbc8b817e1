// Lists the components and hooks that the React Compiler leaves as they are, each with its reason:
// `npm run compiled [PATH…]`. Such a one still works, but draws everything anew at each render.
const { execFileSync } = require('node:child_process');
const { existsSync, readFileSync } = require('node:fs');
const { transformSync } = require('@babel/core');

const paths = process.argv.slice(2);
/**
 * Takes in new files that git doesn't ignore yet. `--cached` also names files that were deleted
 * only on the disk, so the list is checked with `existsSync` before anything is read.
 */
const files = execFileSync('git', ['ls-files', '--cached', '--others', '--exclude-standard', '--', ...paths])
  .toString()
  .split('\n')
  .filter(
    (file) =>
      /\.tsx?$/.test(file) &&
      !/\.(test|d)\.tsx?$|\/testing\/|^(e2e|server|domain|scripts|bench)\//.test(file),
  )
  .filter(existsSync);

let compiled = 0;
let skipped = 0;

for (const file of files) {
  const source = readFileSync(file, 'utf8');
  // A plain `.ts` file counts only if it mentions a name like `useLatest`; a `.tsx` file is always
  // compiled.
  if (!file.endsWith('.tsx') && !/\buse[A-Z]/.test(source)) continue;

  // Reasons by the line where their function starts, so that several for one function share a
  // heading. The set drops repeated ones.
  const reasons = new Map();
  const logEvent = (_, { kind, fnLoc, detail, data, reason }) => {
    if (kind === 'CompileSuccess') compiled += 1;
    if (!['CompileError', 'CompileSkip', 'PipelineError'].includes(kind)) return;
    const start = fnLoc?.start.line ?? 1;
    const line = detail?.primaryLocation?.()?.start?.line ?? start;
    const known = reasons.get(start) ?? new Set();
    reasons.set(start, known.add(`  ${file}:${line}  ${detail?.reason ?? reason ?? data}`));
  };
  // The generated code is thrown away: this runs only for the events that reach `logEvent`.
  transformSync(source, {
    filename: file,
    configFile: false,
    code: false,
    parserOpts: { plugins: file.endsWith('.tsx') ? ['typescript', 'jsx'] : ['typescript'] },
    plugins: [
      [
        'babel-plugin-react-compiler',
        { logger: { logEvent }, environment: { enableFunctionOutlining: false } },
      ],
    ],
  });

  const lines = source.split('\n');
  for (const [start, found] of reasons) {
    // Counts functions, not reasons: one function with three reasons adds 1.
    skipped += 1;
    console.log([lines[start - 1].match(/(?:function|const) (\w+)/)?.[1] ?? file, ...found].join('\n'));
  }
}

console.log(`${compiled} compiled, ${skipped} skipped`);
