/*
 * Starts the local server, builds the web application, prints the address and then waits until it
 * is stopped.
 */
import { Problem } from '@/server/local/problem';
import { startServer } from '@/server/local/server';
import { readServerSettings } from '@/server/local/settings';
import { webFiles } from '@/server/local/webFiles';
import { command, untilStopped } from './command';
import { run } from './run';

command(async (stopped) => {
  const settings = readServerSettings();
  // The server comes first: a taken port should not be found out after half a minute of building.
  const server = await startServer(settings, { app: webFiles('dist/web') });
  // Whether the build fails, the user stops it or the wait ends, the server is closed.
  try {
    const build = await run(['npm', 'run', '--silent', 'build:web'], { signal: stopped });
    // A stop also ends the build, which then counts as failed. Asking this first keeps it from
    // being reported as a build error.
    if (stopped.aborted) return;
    if (!build.ok) throw new Problem('The web application could not be built: see above.');
    console.log(`
Kerno is ready: ${server.url}

Open it in two browser windows, one of them private: these are the two partners.
Whatever the application mails, sign-in codes included, is printed here.
The data stays in ${settings.dataFolder}, also for the next start. Ctrl+C ends the server.
`);
    await untilStopped(stopped);
  } finally {
    await server.close();
  }
});
