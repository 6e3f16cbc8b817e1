/** Curves drawn through points, and strokes whose width varies like a brush's. */

export type Point = readonly [x: number, y: number];
/** A point of a brush stroke and the stroke's width there. */
export type Touch = readonly [x: number, y: number, width: number];

/** A line written out: points divided by commas, each as "x y", or "x y width" for a brush. */
export type Line = string;

export function touches(line: Line): Touch[] {
  return line.split(',').map((point) => {
    const [x = Number.NaN, y = Number.NaN, width = 0] = point.trim().split(/\s+/).map(Number);
    return [x, y, width];
  });
}

const place = (x: number, y: number) => `${Math.round(x * 100) / 100} ${Math.round(y * 100) / 100}`;

/** The path, as in the attribute `d` of an SVG, of a smooth curve through all points. */
export function through(line: Line | readonly Point[], closed = true): string {
  const points: readonly Point[] = typeof line === 'string' ? touches(line).map(([x, y]) => [x, y]) : line;
  const count = points.length;
  const at = (index: number) =>
    points[closed ? (index + count) % count : Math.min(count - 1, Math.max(0, index))] as Point;
  let path = `M${place(...at(0))}`;
  for (let index = 0; index < (closed ? count : count - 1); index += 1) {
    const [before, from, to, after] = [at(index - 1), at(index), at(index + 1), at(index + 2)];
    path += `C${place(from[0] + (to[0] - before[0]) / 6, from[1] + (to[1] - before[1]) / 6)}`;
    path += ` ${place(to[0] - (after[0] - from[0]) / 6, to[1] - (after[1] - from[1]) / 6)} ${place(...to)}`;
  }
  return closed ? `${path}Z` : path;
}

/** The outline of a stroke with round ends, as wide at each touch as the touch says. */
export function brush(stroke: Line | readonly Touch[]): string {
  const line = finely(typeof stroke === 'string' ? touches(stroke) : stroke);
  const sides: [Point[], Point[]] = [[], []];
  line.forEach(([x, y, width], index) => {
    const [ax, ay] = line[Math.max(0, index - 1)] as Touch;
    const [bx, by] = line[Math.min(line.length - 1, index + 1)] as Touch;
    const half = width / 2 / (Math.hypot(bx - ax, by - ay) || 1);
    sides[0].push([x + (by - ay) * half, y - (bx - ax) * half]);
    sides[1].unshift([x - (by - ay) * half, y + (bx - ax) * half]);
  });
  const [there, back] = sides;
  const run = (points: readonly Point[]) => points.map((point) => `L${place(...point)}`).join('');
  const turn = (end: Touch, to: Point) => `A${place(end[2] / 2, end[2] / 2)} 0 0 1 ${place(...to)}`;
  return (
    `M${place(...(there[0] as Point))}${run(there.slice(1))}` +
    `${turn(line[line.length - 1] as Touch, back[0] as Point)}${run(back.slice(1))}` +
    `${turn(line[0] as Touch, there[0] as Point)}Z`
  );
}

/** Adds touches between those of the stroke, so that its outline is smooth. */
function finely(stroke: readonly Touch[], steps = 10): Touch[] {
  const at = (index: number) => stroke[Math.min(stroke.length - 1, Math.max(0, index))] as Touch;
  const line: Touch[] = [];
  for (let index = 0; index < stroke.length - 1; index += 1) {
    for (let step = 0; step < steps; step += 1) {
      const t = step / steps;
      const mix = (part: 0 | 1 | 2) => {
        const [a, b, c, d] = [-1, 0, 1, 2].map((offset) => at(index + offset)[part]) as [
          number,
          number,
          number,
          number,
        ];
        return (
          (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t ** 2 + (3 * b - a - 3 * c + d) * t ** 3) / 2
        );
      };
      line.push([mix(0), mix(1), Math.max(0.2, mix(2))]);
    }
  }
  line.push(at(stroke.length - 1));
  return line;
}

/** Numbers from 0 to 1, the same in every run. */
export function dice(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  };
}
