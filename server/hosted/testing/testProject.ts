import { type ChildProcess, spawn } from 'node:child_process';
import { generateKeyPairSync, type KeyObject, sign } from 'node:crypto';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { writeHostedProject } from '@/scripts/hostedProject';
import type { Environment } from '@/server/hosted/settings';
import { eventually } from '@/server/testing/eventually';
import { openProjectDatabase, rootCertificate } from './projectDatabase';
import { openReceivers } from './receivers';
import { openStorage } from './storage';

export const secrets = { key: 'sb_secret_test', clock: 'tick', webhook: 'knock', bot: '12:bot-token' };

export type TestProject = Awaited<ReturnType<typeof openTestProject>>;

/** One process of a built function. */
export type Instance = { url: string; log: () => string; pid: number };

/** The service says where a function listens. Here it is any free port. */
const START = 'start.js';
const start = `const { serve } = Deno;
Object.defineProperty(Deno, 'serve', {
  value: (handler) => serve({ hostname: '127.0.0.1', port: 0 }, handler),
});
await import('./functions/' + Deno.args[0] + '/index.js');`;

export const newSigningKey = () => generateKeyPairSync('ec', { namedCurve: 'P-256' });

/** A hosted project on this machine: the built functions under Deno, and stand-ins for all around them. */
export async function openTestProject() {
  const folder = mkdtempSync(join(tmpdir(), 'brenta-hosted-'));
  const [database] = await Promise.all([openProjectDatabase(), writeHostedProject(folder)]);
  const receivers = await openReceivers({
    '/storage': openStorage(database, secrets.key),
    '/push': ({ body }) => [200, { data: body.map(() => ({ status: 'ok' })) }],
  });
  writeFileSync(join(folder, START), start);
  const { publicKey, privateKey } = newSigningKey();
  const settings: Environment = {
    SUPABASE_URL: receivers.address,
    SUPABASE_DB_URL: database.address,
    SUPABASE_SECRET_KEYS: JSON.stringify({ default: secrets.key }),
    SUPABASE_JWKS: JSON.stringify({ keys: [{ ...publicKey.export({ format: 'jwk' }), alg: 'ES256' }] }),
    DATABASE_CERTIFICATE: rootCertificate,
    CLOCK_SECRET: secrets.clock,
    PUSH_ADDRESS: `${receivers.address}/push`,
    TELEGRAM_BOT: 'kerno_bot',
    TELEGRAM_TOKEN: secrets.bot,
    TELEGRAM_WEBHOOK_SECRET: secrets.webhook,
    TELEGRAM_ADDRESS: `${receivers.address}/telegram`,
    DENO_DIR: join(folder, 'cache'),
    DENO_NO_UPDATE_CHECK: '1',
    NO_COLOR: '1',
  };
  const processes: ChildProcess[] = [];

  return {
    database,
    receivers,

    start: async (name: string, changed: Environment = {}): Promise<Instance> => {
      const env = { ...settings, ...changed } as NodeJS.ProcessEnv;
      const deno = spawn(denoProgram(), ['run', '--allow-net', '--allow-env', START, name], {
        cwd: folder,
        env,
      });
      processes.push(deno);
      let log = '';
      for (const output of [deno.stdout, deno.stderr]) output.on('data', (text) => (log += text));
      const [address] = await eventually(() => {
        if (deno.exitCode !== null) throw new Error(`The function has ended: ${log}`);
        return /http:\/\/127\.0\.0\.1:\d+(?=\/)/.exec(log);
      });
      return { url: `${address}/${name}`, log: () => log, pid: deno.pid ?? 0 };
    },

    /** A new session of the user. `tokenWith` makes tokens for it that the service would not. */
    signIn: async (userId: string) => {
      const sessionId = crypto.randomUUID();
      const ask = database.as('supabase_auth_admin', null);
      await ask('INSERT INTO auth.sessions (id, user_id) VALUES ($1, $2)', [sessionId, userId]);
      const claims = {
        sub: userId,
        session_id: sessionId,
        aud: 'authenticated',
        exp: Date.now() / 1000 + 3600,
      };
      const tokenWith = (changed: object, key = privateKey) => tokenOf({ ...claims, ...changed }, key);
      return { id: userId, sessionId, token: tokenWith({}), tokenWith };
    },

    close: async () => {
      await Promise.all(processes.map((deno) => deno.kill('SIGKILL') && once(deno, 'exit')));
      receivers.close();
      await database.close();
      rmSync(folder, { recursive: true });
    },
  };
}

/** Straight from the package for this machine: the one named `deno` wraps it in a process that we couldn't end. */
function denoProgram(): string {
  const packages = join(dirname(require.resolve('deno/package.json')), '../@deno');
  const own = readdirSync(packages).find((name) => name.startsWith(`${process.platform}-${process.arch}`));
  return join(packages, String(own), 'deno');
}

function tokenOf(claims: object, key: KeyObject): string {
  const parts = [{ alg: 'ES256', typ: 'JWT' }, claims].map((part) => Buffer.from(JSON.stringify(part)));
  const content = parts.map((part) => part.toString('base64url')).join('.');
  return `${content}.${sign('sha256', Buffer.from(content), { key, dsaEncoding: 'ieee-p1363' }).toString('base64url')}`;
}
