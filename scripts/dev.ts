import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { devServer } from '@/server/local/devServer';
import { Problem } from '@/server/local/problem';
import { startServer } from '@/server/local/server';
import { readServerSettings } from '@/server/local/settings';
import { command } from './command';

command(async (stopped) => {
  const port = await freePort(8081);
  const server = await startServer(readServerSettings(), devServer(port));
  try {
    // Expo keeps the keyboard, for its own commands: "a" opens the application on a phone, "r" reloads it.
    const expo = spawn(process.execPath, ['node_modules/expo/bin/cli', 'start', '--port', `${port}`], {
      stdio: 'inherit',
      env: { ...process.env, EXPO_PUBLIC_BACK_END_PORT: new URL(server.url).port },
    });
    const ended = once(expo, 'exit');
    const runs = () => expo.exitCode === null && expo.signalCode === null;
    stopped.addEventListener('abort', () => expo.kill());

    while (runs() && !(await answers(`http://localhost:${port}/status`))) await pause(300);
    if (runs()) console.log(`\nKerno with its back end and fast refresh: ${server.url}\n`);

    const [code] = await ended;
    if (code && !stopped.aborted) throw new Problem('The development server has ended: see above.');
  } finally {
    await server.close();
  }
});

/** Gives the preferred port, which the tools on a phone expect, or any free one if another program uses it. */
async function freePort(preferred: number): Promise<number> {
  const probe = createServer().listen(preferred);
  try {
    await once(probe, 'listening');
  } catch {
    return freePort(0);
  }
  const { port } = probe.address() as AddressInfo;
  probe.close();
  return port;
}

async function answers(url: string): Promise<boolean> {
  const response = await fetch(url).catch(() => null);
  return response?.ok ?? false;
}
