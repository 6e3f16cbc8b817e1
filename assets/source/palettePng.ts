import { crc32, deflateSync } from 'node:zlib';

/** Red, green and blue, each multiplied by the opacity, and the opacity itself. */
type Colour = [number, number, number, number];
interface Tone {
  colour: Colour;
  weight: number;
}

/**
 * A PNG with 256 colours of its own choosing, half-transparent ones included: a third of the usual size, and
 * under the grain of these pictures nobody sees the difference.
 */
export function palettePng(pixels: Uint8Array, width: number, height: number): Buffer {
  const tones = new Map<number, Tone & { nearest?: number }>();
  const keys = new Uint32Array(width * height);
  for (let index = 0; index < keys.length; index += 1) {
    const alpha = pixels[index * 4 + 3] as number;
    const part = (offset: number) => ((pixels[index * 4 + offset] as number) * alpha) / 255;
    const colour: Colour = [part(0), part(1), part(2), alpha];
    const key = colour.reduce((sum, value) => sum * 64 + (Math.round(value) >> 2), 0);
    keys[index] = key;
    const tone = tones.get(key);
    if (tone) {
      tone.weight += 1;
    } else {
      tones.set(key, { colour, weight: 1 });
    }
  }
  const palette = choose([...tones.values()], 256);
  for (const tone of tones.values()) {
    tone.nearest = nearest(palette, tone.colour);
  }
  const rows = Buffer.alloc((width + 1) * height);
  for (let index = 0; index < keys.length; index += 1) {
    rows[index + Math.floor(index / width) + 1] = tones.get(keys[index] as number)?.nearest ?? 0;
  }
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header.set([8, 3, 0, 0, 0], 8);
  const plain = palette.map(([r, g, b, a]) =>
    [r, g, b].map((value) => Math.min(255, Math.round((value * 255) / (a || 1)))),
  );
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('PLTE', Buffer.from(plain.flat())),
    chunk('tRNS', Buffer.from(palette.map((colour) => Math.round(colour[3])))),
    chunk('IDAT', deflateSync(rows, { level: 9, memLevel: 9 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

function chunk(name: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(name, 'latin1'), data]);
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(data.length);
  check.writeUInt32BE(crc32(body));
  return Buffer.concat([length, body, check]);
}

/**
 * Splits the most varied group of tones in two until there are enough groups. Then each colour of the palette moves
 * to the middle of the tones that are nearest to it.
 */
function choose(tones: Tone[], count: number): Colour[] {
  const groups = [spread(tones)];
  while (groups.length < count) {
    groups.sort((a, b) => b.error - a.error);
    const widest = groups[0];
    if (!widest || widest.tones.length < 2) {
      break;
    }
    const sorted = widest.tones.sort((a, b) => a.colour[widest.channel] - b.colour[widest.channel]);
    const cut = Math.max(
      1,
      sorted.findIndex((tone) => tone.colour[widest.channel] > widest.mean[widest.channel]),
    );
    groups.splice(0, 1, spread(sorted.slice(0, cut)), spread(sorted.slice(cut)));
  }
  let palette = groups.map((group) => group.mean);
  for (let round = 0; round < 4; round += 1) {
    const near: Tone[][] = palette.map(() => []);
    for (const tone of tones) {
      near[nearest(palette, tone.colour)]?.push(tone);
    }
    palette = near.map((group, index) => (group.length ? spread(group).mean : (palette[index] as Colour)));
  }
  return palette;
}

function spread(tones: Tone[]) {
  const weight = tones.reduce((sum, tone) => sum + tone.weight, 0);
  const average = (value: (tone: Tone) => number) =>
    tones.reduce((sum, tone) => sum + value(tone) * tone.weight, 0) / weight;
  const mean = [0, 1, 2, 3].map((channel) => average((tone) => tone.colour[channel] as number)) as Colour;
  const errors = mean.map((middle, channel) =>
    average((tone) => ((tone.colour[channel] as number) - middle) ** 2),
  );
  const channel = errors.indexOf(Math.max(...errors)) as 0 | 1 | 2 | 3;
  // Large even areas show a wrong tone more than small ones do, but not in proportion to their size.
  return { tones, mean, channel, error: (errors[channel] as number) * weight ** 0.6 };
}

function nearest(palette: readonly Colour[], [r, g, b, a]: Colour): number {
  let best = 0;
  let least = Number.POSITIVE_INFINITY;
  for (let index = 0; index < palette.length; index += 1) {
    const other = palette[index] as Colour;
    const distance = (r - other[0]) ** 2 + (g - other[1]) ** 2 + (b - other[2]) ** 2 + (a - other[3]) ** 2;
    if (distance < least) {
      [best, least] = [index, distance];
    }
  }
  return best;
}
