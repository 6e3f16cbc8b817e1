/*
 * Joins a folder's PNG pictures into contact sheets, by letting a browser lay out a few at a time
 * as a web page and taking a screenshot of it. One page serves for all sheets, one after another.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { launchBrowser } from '@/e2e/harness/browser';

/** How many pictures a sheet has: as many as somebody can look at closely. */
const ON_A_SHEET = 6;

/** Lays the pictures of a folder side by side, in its folder `sheets`. */
export async function layOut(folder: string) {
  const sheets = join(folder, 'sheets');
  const names = readdirSync(folder).filter((name) => name.endsWith('.png'));
  const browser = await launchBrowser();
  // 330 is a figure's 320 pixels and its margins of 5 on both sides, so six fill 1980. The height
  // may be small, since `fullPage` takes in whatever lies below.
  const page = await browser.newPage({ viewport: { width: ON_A_SHEET * 330, height: 100 } });
  // Old sheets would otherwise remain when there are fewer pictures now, and `mkdirSync` fails on
  // an existing folder.
  rmSync(sheets, { recursive: true, force: true });
  mkdirSync(sheets);
  for (let first = 0; first < names.length; first += ON_A_SHEET) {
    const pictures = names.slice(first, first + ON_A_SHEET).map((name) => {
      const data = readFileSync(join(folder, name), 'base64');
      return `<figure><img src="data:image/png;base64,${data}"><figcaption>${name}</figcaption></figure>`;
    });
    await page.setContent(`<style>
      body { margin: 0; display: flex; align-items: start; background: #777; font: 14px sans-serif }
      figure { margin: 5px; width: 320px } img { width: 100%; display: block }
    </style>${pictures.join('')}`);
    // With 14 pictures, `first` is 0, 6 and 12, which gives 001, 002 and 003; the last sheet holds
    // two.
    const number = String(first / ON_A_SHEET + 1).padStart(3, '0');
    await page.screenshot({ path: join(sheets, `${number}.png`), fullPage: true });
  }
  await browser.close();
  console.log(`${names.length} pictures are in ${folder}, and side by side in ${sheets}.`);
}
