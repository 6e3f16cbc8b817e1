import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { isBuiltin } from 'node:module';
import { join } from 'node:path';
import { build, type Plugin } from 'esbuild';
import { type CodePurpose, codeMail } from '@/server/common/codeMail';
import { Problem } from '@/server/local/problem';

const ROOT = join(__dirname, '..');
const HOSTED = join(ROOT, 'server/hosted');

/** Writes the folder that the hosted service's command-line tool deploys. The tool's own files in that folder stay. */
export async function writeHostedProject(folder: string): Promise<void> {
  for (const part of ['migrations', 'templates', 'functions']) {
    rmSync(join(folder, part), { recursive: true, force: true });
    mkdirSync(join(folder, part), { recursive: true });
  }
  for (const { name, sql } of hostedMigrations()) writeFileSync(join(folder, 'migrations', name), sql);
  const config = readFileSync(join(HOSTED, 'config.toml'), 'utf8');
  writeFileSync(join(folder, 'config.toml'), [config, ...writeMails(folder)].join('\n'));
  await bundle(join(folder, 'functions'));
}

/** The migrations of the server functions, each followed by what the hosted service needs with it. */
export function hostedMigrations(): { name: string; sql: string }[] {
  const folders = [join(ROOT, 'server/functions/migrations'), join(HOSTED, 'migrations')];
  const names = [...new Set(folders.flatMap((folder) => readdirSync(folder)))].sort();
  return names.map((name, place) => {
    // The service's tool skips a migration with any other name, without a word.
    if (!/^\d+_\w+\.sql$/.test(name) || Number.parseInt(name, 10) !== place + 1) {
      throw new Problem(
        `The migration ${name} has to be named NUMBER_name.sql, with the number ${place + 1}.`,
      );
    }
    const files = folders.map((folder) => join(folder, name)).filter(existsSync);
    return { name, sql: files.map((file) => readFileSync(file, 'utf8')).join('\n') };
  });
}

/** What each mail with a code is for, by the name that the service has for this mail. */
const mails: Record<string, CodePurpose> = {
  confirmation: 'signup',
  recovery: 'recovery',
  magic_link: 'email',
};

/** Writes the texts of these mails. Returns the sections of the service's configuration that name the written files. */
function writeMails(folder: string): string[] {
  return Object.entries(mails).map(([name, purpose]) => {
    const { subject, text } = codeMail(purpose, '{{ .Token }}');
    const paragraphs = text.split('\n\n').map((paragraph) => `<p>${paragraph}</p>\n`);
    writeFileSync(join(folder, 'templates', `${name}.html`), paragraphs.join(''));
    return `[auth.email.template.${name}]\nsubject = "${subject}"\ncontent_path = "./supabase/templates/${name}.html"\n`;
  });
}

async function bundle(outdir: string) {
  await build({
    absWorkingDir: ROOT,
    entryPoints: ['brenta', 'telegram'].map((name) => ({
      in: join(HOSTED, 'entries', `${name}.ts`),
      out: `${name}/index`,
    })),
    outdir,
    bundle: true,
    format: 'esm',
    platform: 'node',
    target: 'es2022',
    charset: 'utf8',
    // The database driver can do without this package, and nothing here asks for it.
    external: ['pg-native'],
    // The service's runtime, Deno 2.1, doesn't have all of Node's globals.
    define: { global: 'globalThis' },
    banner: {
      js: `import { Buffer } from 'node:buffer';
import process from 'node:process';
import { clearImmediate, setImmediate } from 'node:timers';`,
    },
    plugins: [importBuiltIns],
  });
}

/** The database driver asks for Node's modules by `require`, which a module under Deno doesn't have. */
const importBuiltIns: Plugin = {
  name: 'import built-ins',
  setup: ({ onResolve, onLoad }) => {
    onResolve({ filter: /^[\w:/]+$/ }, ({ path, kind }) => {
      if (!isBuiltin(path)) return undefined;
      const name = path.replace(/^(node:)?/, 'node:');
      return kind === 'require-call' ? { path: name, namespace: 'built-in' } : { path: name, external: true };
    });
    onLoad({ filter: /./, namespace: 'built-in' }, ({ path }) => ({
      contents: `import builtIn from '${path}'; module.exports = builtIn;`,
    }));
  },
};
