import { join } from 'node:path';
import { buildSync } from 'esbuild';
import { launchBrowser } from '@/e2e/harness/browser';
import type { measurePair } from './pairs/measures';
import type { Result } from './run';

declare const measures: { measurePair: typeof measurePair };

/**
 * Measures the work on the state of a pair that has been together for two years. Nobody may feel that work while they
 * type.
 *
 * This is measured in a browser, where people type.
 */
export async function run(): Promise<Result[]> {
  const entry = join(__dirname, 'pairs/measures.ts');
  const { outputFiles } = buildSync({
    entryPoints: [entry],
    bundle: true,
    write: false,
    globalName: 'measures',
  });

  const browser = await launchBrowser();
  try {
    const page = await browser.newPage();
    await page.addScriptTag({ content: outputFiles[0]?.text });
    return await page.evaluate(() => measures.measurePair());
  } finally {
    await browser.close();
  }
}
