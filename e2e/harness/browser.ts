import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { type Browser, type BrowserContext, type BrowserContextOptions, chromium } from 'playwright-core';

export const launchBrowser = (): Promise<Browser> => chromium.launch(program());

/**
 * A browser with a profile on the disk, as people have it: there it keeps the compiled scripts, and starts sooner the
 * next time. The profile goes when the context is closed.
 */
export const launchProfile = (options: BrowserContextOptions): Promise<BrowserContext> =>
  chromium.launchPersistentContext('', { ...program(), ...options });

function program() {
  const executablePath = findChromium();
  if (!executablePath) {
    throw new Error('The journeys need Chromium: install it, or name the program in CHROMIUM_PATH.');
  }
  return {
    executablePath,
    // Whoever records or photographs in a journey gets a made-up sound and picture.
    args: ['--use-fake-ui-for-media-stream', '--use-fake-device-for-media-stream'],
  };
}

/** Prefers the headless shell: it draws no windows of its own, and gets through a journey with half the work. */
export function findChromium(): string | null {
  return process.env.CHROMIUM_PATH || findProgram('chromium-headless-shell') || findProgram('chromium');
}

export function findProgram(name: string): string | null {
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    const path = join(folder, name);
    try {
      accessSync(path, constants.X_OK);
      return path;
    } catch {
      // Not in this folder.
    }
  }
  return null;
}
