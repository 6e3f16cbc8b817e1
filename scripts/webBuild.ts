import { randomBytes } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join, relative, sep } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';
import { filesIn } from './filesIn';

/**
 * Lists in the page the files that are needed right after the first script. `platform/build/laterFiles.web.ts` fetches
 * them once that script runs. On a slow connection the script would take twice as long if they were loaded beside it.
 */
export function nameLaterFiles(built: string) {
  const links = filesIn(built).flatMap((file) => {
    const kind = later.find(({ name }) => name.test(file))?.kind;
    const address = `/${relative(built, file).replaceAll(sep, '/')}`;
    return kind ? [`<link rel="later" as="${kind}" href="${address}">`] : [];
  });
  change(built, (page) => page.replace('</head>', `${links.join('')}</head>`));
}

const later = [
  // The picture of the welcome page.
  { kind: 'image', name: /heart-hug\.\w+\.\w+$/ },
  // The rest of the application.
  { kind: 'script', name: /PairedApp-\w+\.js$/ },
];

/**
 * A Content Security Policy: no text that gets into the page ever runs, be it a link that begins with "javascript:", a
 * handler or a script. It stands in the page itself, so that no web server has to be set up for it.
 */
export function allowOnlyOwnScripts(built: string) {
  const nonce = randomBytes(16).toString('base64url');
  const policy = `script-src 'self' 'nonce-${nonce}'; object-src 'none'; base-uri 'none'; form-action 'self'`;
  change(built, (page) =>
    page
      .replace('<head>', `<head><meta http-equiv="Content-Security-Policy" content="${policy}">`)
      .replaceAll('<script ', `<script nonce="${nonce}" `),
  );
}

function change(built: string, edit: (page: string) => string) {
  const page = join(built, 'index.html');
  writeFileSync(page, edit(readFileSync(page, 'utf8')));
}

/**
 * Puts a compressed copy, `NAME.br`, beside each script and font, for web servers that can send it. The copy is a fifth
 * smaller than with gzip.
 */
export async function compress(built: string) {
  // Level 11, the highest, takes twice as long and makes the files only two per cent smaller.
  const params = { [constants.BROTLI_PARAM_QUALITY]: 10 };
  const wanted = filesIn(built).filter((file) => /\.(js|ttf)$/.test(file));
  await Promise.all(
    wanted.map(async (file) => writeFileSync(`${file}.br`, await brotli(readFileSync(file), { params }))),
  );
}

const brotli = promisify(brotliCompress);
