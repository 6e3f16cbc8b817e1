import { crc32, deflateSync } from 'node:zlib';
import type { Page } from 'playwright-core';

export type SampleFile = { name: string; mimeType: string; buffer: Buffer };

/** Chooses `files` in the file chooser that `open` brings up, be it the camera, the photo library or the documents. */
export async function chooseFiles(phone: Page, open: () => Promise<unknown>, ...files: SampleFile[]) {
  const [chooser] = await Promise.all([phone.waitForEvent('filechooser'), open()]);
  await chooser.setFiles(files);
}

export const sampleText = (name = 'Список.txt', text = 'Хлеб, чай, мандарины'): SampleFile => ({
  name,
  mimeType: 'text/plain',
  buffer: Buffer.from(text),
});

/** A round sun over the sea, so that it shows when a picture is stretched, cut or turned. Each hue has its own sky. */
export function samplePicture({ width = 480, height = 640, hue = 20 } = {}): SampleFile {
  const radius = Math.min(width, height) / 6;
  const colourAt = (x: number, y: number) => {
    if (y > 0.7 * height) return shade(hue + 180, 0.75 - (0.5 * y) / height);
    const sun = Math.hypot(x - 0.4 * width, y - 0.45 * height) < radius;
    return sun ? [255, 244, 214] : shade(hue, 0.45 + (0.45 * y) / height);
  };
  // Each row begins with a zero, which says that its bytes are stored without a filter.
  const rowLength = 1 + 3 * width;
  const rows = Buffer.alloc(height * rowLength);
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1) rows.set(colourAt(x, y), y * rowLength + 1 + 3 * x);
  }
  const eightBitColours = Buffer.from([8, 2, 0, 0, 0]);
  const buffer = Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    pngChunk('IHDR', word(width), word(height), eightBitColours),
    pngChunk('IDAT', deflateSync(rows)),
    pngChunk('IEND'),
  ]);
  return { name: `sea-${hue}.png`, mimeType: 'image/png', buffer };
}

const shade = (hue: number, light: number) =>
  [0, 120, 240].map((primary) => 255 * (light + 0.2 * Math.cos(((hue - primary) * Math.PI) / 180)));

function pngChunk(type: string, ...content: Buffer[]): Buffer {
  const body = Buffer.concat([Buffer.from(type), ...content]);
  return Buffer.concat([word(body.length - type.length), body, word(crc32(body))]);
}

function word(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return bytes;
}
