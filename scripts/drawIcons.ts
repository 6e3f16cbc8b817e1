import { writeFileSync } from 'node:fs';
import { launchBrowser } from '@/e2e/harness/browser';
import { BRAND_SVG } from '@/ui/brand/mark';
import { C } from '@/ui/tokens';

// Draws the mark: the icons in `assets/`, and what a web page shows until the application is there. Run
// `npx tsx scripts/drawIcons.ts` after changing it.

const white = BRAND_SVG.replace(/fill="url\([^"]*"/, 'fill="#FFFFFF"');

/** The system cuts the icon's layers to a circle of two thirds of their width, so the mark is smaller on them. */
const icons = [
  { name: 'icon', size: 1024, mark: 0.6, svg: BRAND_SVG, background: C.paper },
  { name: 'icon-foreground', size: 1024, mark: 0.46, svg: BRAND_SVG, background: 'transparent' },
  { name: 'icon-monochrome', size: 1024, mark: 0.46, svg: white, background: 'transparent' },
  { name: 'icon-notice', size: 96, mark: 0.92, svg: white, background: 'transparent' },
  { name: 'favicon', size: 96, mark: 1, svg: BRAND_SVG, background: 'transparent' },
];

async function draw() {
  writeFileSync('public/mark.svg', `${BRAND_SVG}\n`);
  const browser = await launchBrowser();
  const page = await browser.newPage();
  for (const { name, size, mark, svg, background } of icons) {
    await page.setViewportSize({ width: size, height: size });
    await page.setContent(`
      <style>
        body { margin: 0; height: 100vh; display: grid; place-items: center; background: ${background} }
        svg { width: ${mark * 100}vw }
      </style>
      ${svg}`);
    await page.screenshot({ path: `assets/${name}.png`, omitBackground: true });
  }
  await browser.close();
}

draw();
