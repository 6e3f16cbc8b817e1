/*
 * Renders the wanted pictures one after another in a single browser page and writes them to disk,
 * then writes the outline files and a contact sheet. JPEGs are saved as the browser delivers them,
 * while every other file goes through raw pixels into a palette PNG.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Page } from 'playwright-core';
import { launchBrowser } from '@/e2e/harness/browser';
import { palettePng } from './palettePng';
import { outlines, type Picture, pictures } from './pictures';

// Draws the pictures of `pictures.ts` into `assets/`: `npx tsx assets/source/render.ts`. With a part of a file's name,
// it draws only the files that have it in their names. `dist/pictures.html` then shows all pictures together on the
// application's dark background.

const assets = join(__dirname, '..');

async function render() {
  // All the given parts must occur in the path. Without arguments the test holds for every
  // picture, so all are drawn.
  const wanted = pictures.filter(({ file }) => process.argv.slice(2).every((part) => file.includes(part)));
  const browser = await launchBrowser();
  const page = await browser.newPage();
  // One at a time, because each picture resizes the shared page and replaces its content.
  for (const picture of wanted) {
    const path = join(assets, picture.file);
    mkdirSync(dirname(path), { recursive: true });
    const bytes = await shoot(page, picture);
    writeFileSync(path, bytes);
    console.log(
      `${picture.file} ${picture.width} × ${picture.height}, ${Math.round(bytes.length / 1024)} KB`,
    );
  }
  await browser.close();
  // Outlines ignore the name filter and are written on every run.
  for (const [file, outline] of Object.entries(outlines)) {
    writeFileSync(join(assets, file), `${JSON.stringify(outline(), null, 2)}\n`);
  }
  const shown = pictures.map(({ file, width }) => `<img src="../assets/${file}" width="${width / 3}">`);
  mkdirSync(join(assets, '../dist'), { recursive: true });
  writeFileSync(
    join(assets, '../dist/pictures.html'),
    `<body style="background:#171516">${shown.join('\n')}`,
  );
}

async function shoot(page: Page, { file, width, height, draw }: Picture): Promise<Buffer> {
  await page.setViewportSize({ width, height });
  await page.setContent(
    `<style>body { margin: 0 } svg { display: block; width: 100vw; height: 100vh }</style>${draw()}`,
  );
  if (file.endsWith('.jpg')) {
    return page.screenshot({ type: 'jpeg', quality: 88 });
  }
  // Keeps unpainted areas transparent, which JPEG cannot do.
  const shot = await page.screenshot({ omitBackground: true });
  await page.setContent(`<img src="data:image/png;base64,${shot.toString('base64')}">`);
  // Runs in the browser, which decodes the PNG to four bytes per pixel. The bytes return as base64
  // text, built in slices of 32768 because one call cannot take millions of arguments.
  const pixels = await page.evaluate<string>(`(async () => {
    const image = document.querySelector('img');
    await image.decode();
    const canvas = Object.assign(document.createElement('canvas'), { width: ${width}, height: ${height} });
    const context = canvas.getContext('2d');
    context.drawImage(image, 0, 0);
    const { data } = context.getImageData(0, 0, ${width}, ${height});
    let text = '';
    for (let at = 0; at < data.length; at += 32768) text += String.fromCharCode(...data.subarray(at, at + 32768));
    return btoa(text);
  })()`);
  return palettePng(Buffer.from(pixels, 'base64'), width, height);
}

render();
