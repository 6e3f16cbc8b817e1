/*
 * Looks for Chromium, tries to install it if there is none, and prints where it is or fails with a
 * `Problem`.
 */
import { execFileSync } from 'node:child_process';
import { findChromium, findProgram } from '@/e2e/harness/browser';
import { Problem } from '@/server/local/problem';
import { command } from './command';

/** Makes sure that the journeys have a browser. Installs one if this runs as root. */
command(async () => {
  // Where the platform has no `getuid`, the comparison is false and nothing is installed.
  if (!findChromium() && process.getuid?.() === 0 && findProgram('apt-get')) {
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
    execFileSync('apt-get', ['update', '-qq'], { env, stdio: 'inherit' });
    execFileSync('apt-get', ['install', '-qq', '--no-install-recommends', 'chromium-headless-shell'], {
      env,
      stdio: 'inherit',
    });
  }
  // Searched again, since the installation may have changed the answer.
  const found = findChromium();
  if (!found) {
    throw new Problem('The journeys need Chromium: install it, or name the program in CHROMIUM_PATH.');
  }
  console.log(`Browser: ${found}`);
});
