import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { filesIn } from './filesIn';
import { allowOnlyOwnScripts, compress, nameLaterFiles } from './webBuild';

// `build.ts web` and `build.ts android` put the application into `dist/`, and do nothing when all that goes
// into it is as it was at the last build. `build.ts gallery` does the same with the gallery of the components.
// `BUILD_WORKERS` limits how many processes compile at once.

const files = [
  'app.json',
  'app.config.js',
  'babel.config.js',
  'metro.config.js',
  'scripts/webBuild.ts',
  'package.json',
  'package-lock.json',
];
const settings = ['.env', '.env.local', '.env.production', '.env.production.local'];
const folders = 'assets domain store platform ui cloud media host features shell public'.split(' ');
const gallery = 'gallery';

const isBuilt = (file: string) => !/\.test\.tsx?$/.test(file);

function fingerprint(): string {
  const hash = createHash('sha256');
  for (const [name, value] of Object.entries(process.env).sort()) {
    if (name.startsWith('EXPO_PUBLIC_')) hash.update(`${name}=${value}\0`);
  }
  for (const file of [
    ...files,
    ...settings.filter(existsSync),
    ...folders.flatMap(filesIn).filter(isBuilt),
  ]) {
    hash.update(`${file}\0`).update(readFileSync(file)).update('\0');
  }
  return hash.digest('hex');
}

/**
 * Puts the fresh build in the place of the old one. Another build may end at the same moment and put its own there
 * between the two steps.
 */
function replace(folder: string, fresh: string) {
  for (;;) {
    rmSync(folder, { recursive: true, force: true });
    try {
      return renameSync(fresh, folder);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOTEMPTY') throw error;
    }
  }
}

async function build(product: string) {
  const folder = join('dist', product);
  if (product === gallery) folders.push('e2e/gallery');
  const current = fingerprint();
  const last = join(folder, 'fingerprint');

  if (existsSync(last) && readFileSync(last, 'utf8') === current) {
    console.log(`${folder} is up to date.`);
  } else {
    // Built beside the old one, so that nobody is served half of it, and a failure leaves the old one alone.
    const fresh = `${folder}.${process.pid}`;
    const platform = product === gallery ? 'web' : product;
    const workers = process.env.BUILD_WORKERS ? ['--max-workers', process.env.BUILD_WORKERS] : [];
    const exported = spawnSync(
      'npx',
      ['expo', 'export', '--platform', platform, '--output-dir', fresh, ...workers],
      {
        // Warnings and errors show at once. The rest is mostly a list of files, and of use only after a failure.
        stdio: ['ignore', 'pipe', 'inherit'],
        maxBuffer: Number.POSITIVE_INFINITY,
        env: {
          ...process.env,
          CI: '1',
          EXPO_OFFLINE: '1',
          EXPO_NO_TELEMETRY: '1',
          GALLERY: product === gallery ? '1' : '',
        },
      },
    );
    if (exported.status === 0) {
      if (platform === 'web') allowOnlyOwnScripts(fresh);
      if (product === 'web') {
        nameLaterFiles(fresh);
        await compress(fresh);
      }
      writeFileSync(join(fresh, 'fingerprint'), current);
      replace(folder, fresh);
      console.log(`${folder} is built.`);
    } else {
      process.stderr.write(exported.error?.message ?? exported.stdout);
      rmSync(fresh, { recursive: true, force: true });
      process.exitCode = 1;
    }
  }
}

build(process.argv[2] ?? 'web').catch((error) => {
  console.error(error);
  process.exitCode = 1;
});
