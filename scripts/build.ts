import { spawnSync } from 'node:child_process';
import { createHash, randomBytes } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join, relative, sep } from 'node:path';

// `build.ts web` and `build.ts android` put the application into `dist/`, and do nothing when all that goes
// into it is as it was at the last build. `build.ts gallery` does the same with the gallery of the components.
// `BUILD_WORKERS` limits how many processes compile at once.

const files = [
  'app.json',
  'app.config.js',
  'babel.config.js',
  'metro.config.js',
  'package.json',
  'package-lock.json',
];
const settings = ['.env', '.env.local', '.env.production', '.env.production.local'];
const folders = 'assets domain store platform ui cloud media host features shell public'.split(' ');
const gallery = 'gallery';

function filesIn(folder: string): string[] {
  if (!existsSync(folder)) return [];
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && !/\.test\.tsx?$/.test(entry.name))
    .map((entry) => join(entry.parentPath, entry.name))
    .sort();
}

function fingerprint(): string {
  const hash = createHash('sha256');
  for (const [name, value] of Object.entries(process.env).sort()) {
    if (name.startsWith('EXPO_PUBLIC_')) hash.update(`${name}=${value}\0`);
  }
  for (const file of [...files, ...settings.filter(existsSync), ...folders.flatMap(filesIn)]) {
    hash.update(`${file}\0`).update(readFileSync(file)).update('\0');
  }
  return hash.digest('hex');
}

/** Another build may end at the same moment and put its result there between the two steps. */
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

/** Has a browser fetch the picture of the welcome page beside the script, and not only once that has run. */
function announceFirstPicture(built: string) {
  const picture = filesIn(built).find((file) => /heart-hug\.\w+\.\w+$/.test(file));
  if (!picture) return;
  announce(built, [
    `<link rel="preload" as="image" href="${addressIn(built, picture)}" fetchpriority="high">`,
  ]);
}

/** Whoever is on the way in has the rest of the application by the time that they need it. */
function announceOtherScripts(built: string) {
  const scripts = filesIn(built).filter((file) => /PairedApp-\w+\.js$/.test(file));
  announce(
    built,
    scripts.map((file) => `<link rel="prefetch" as="script" href="${addressIn(built, file)}">`),
  );
}

const addressIn = (built: string, file: string) => `/${relative(built, file).replaceAll(sep, '/')}`;

function announce(built: string, links: string[]) {
  const page = join(built, 'index.html');
  writeFileSync(page, readFileSync(page, 'utf8').replace('</head>', `${links.join('')}</head>`));
}

/**
 * Whatever text may ever get into the page: none of it runs, be it a link that begins with "javascript:", a handler
 * or a script. It stands in the page itself, which any web server can deliver.
 */
function allowOnlyOwnScripts(built: string) {
  const nonce = randomBytes(16).toString('base64url');
  const policy = `script-src 'self' 'nonce-${nonce}'; object-src 'none'; base-uri 'none'; form-action 'self'`;
  const page = join(built, 'index.html');
  const text = readFileSync(page, 'utf8')
    .replace('<head>', `<head><meta http-equiv="Content-Security-Policy" content="${policy}">`)
    .replaceAll('<script ', `<script nonce="${nonce}" `);
  writeFileSync(page, text);
}

const product = process.argv[2] ?? 'web';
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
  const build = spawnSync(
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
  if (build.status === 0) {
    if (product === 'web') {
      announceFirstPicture(fresh);
      announceOtherScripts(fresh);
    }
    if (platform === 'web') allowOnlyOwnScripts(fresh);
    writeFileSync(join(fresh, 'fingerprint'), current);
    replace(folder, fresh);
    console.log(`${folder} is built.`);
  } else {
    process.stderr.write(build.error?.message ?? build.stdout);
    rmSync(fresh, { recursive: true, force: true });
    process.exitCode = 1;
  }
}
