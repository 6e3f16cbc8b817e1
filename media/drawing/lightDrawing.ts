import type { Drawing } from '@/domain/base/common';
import { DRAWING_GRAPHITE, type DrawingPoint, type DrawingStroke, parseDrawingPath } from './drawingFormat';

/** How far a line may come to lie from where it was drawn: less than a third of its width. */
const BOUND = 1;

type Curve = { from: DrawingPoint; control: DrawingPoint; to: DrawingPoint };
/** `weight` says how much the line needs curves there. */
type DrawnCurve = Curve & { length: number; weight: number };
/** Neighbouring curves of the drawn line, which are replaced by a single one. */
type Part = { drawn: readonly DrawnCurve[]; centre: DrawingPoint };

/**
 * The form in which a drawing is sent, and kept from then on. It looks the same and has a sixth of the characters, since
 * each stroke becomes a smooth line of fewer curves. Without that, one drawing a day would fill a pair in three years.
 */
export const lightDrawing = (drawing: Drawing): Drawing => drawing.map(lightStroke);

/** What `makePath` hasn't written, such as a background, stays as it is. */
function lightStroke(stroke: DrawingStroke): DrawingStroke {
  const { color, d } = parseDrawingPath(stroke);
  if (!/^M [-\d. ]+(?:l 0\.1 0\.1|(?:Q [-\d. ]+)+L [-\d. ]+)$/.test(d)) return stroke;
  const points = Array.from(d.matchAll(/[MQL] (\S+) (\S+)/g), ([, x, y]) => ({ x: Number(x), y: Number(y) }));
  const [start, ...controls] = points as [DrawingPoint, ...DrawingPoint[]];
  const end = controls.at(-1) ?? start;
  const path = written(inHalves(start), smoothed(joined(start, controls, end).map(drawn)), inHalves(end));
  return color === DRAWING_GRAPHITE ? path : `${color}|${path}`;
}

const between = (a: DrawingPoint, b: DrawingPoint, share = 0.5): DrawingPoint => ({
  x: a.x + (b.x - a.x) * share,
  y: a.y + (b.y - a.y) * share,
});

/** Half units are exact enough for a stroke, and short to write. */
const inHalves = ({ x, y }: DrawingPoint) => ({ x: Math.round(x * 2) / 2, y: Math.round(y * 2) / 2 });

/**
 * Curves with these control points, which meet halfway between them, so that the line has no edges. If `round` moves
 * where two of them meet, the next control point makes up for it.
 */
function joined(
  start: DrawingPoint,
  controls: readonly DrawingPoint[],
  end: DrawingPoint,
  round = (point: DrawingPoint) => point,
): Curve[] {
  let from = round(start);
  let control = round(controls[0] ?? start);
  return controls.map((_, place) => {
    const next = controls[place + 1];
    const curve = { from, control, to: round(next ? between(control, next) : end) };
    from = curve.to;
    control = between(control, from, 2);
    return curve;
  });
}

function drawn(curve: Curve): DrawnCurve {
  const { from, control, to } = curve;
  const x = control.x - from.x;
  const y = control.y - from.y;
  const nextX = to.x - control.x;
  const nextY = to.y - control.y;
  const length = Math.hypot(x, y) + Math.hypot(nextX, nextY);
  const turn = Math.atan2(Math.abs(x * nextY - y * nextX), x * nextX + y * nextY);
  return { ...curve, length, weight: turn + length / 10 };
}

/**
 * Points along curves that follow one another. Straight pieces between them are as good as the curves, and so short that
 * a line which goes back over itself doesn't pass for a single one.
 */
function wayOf(curves: readonly Curve[]): DrawingPoint[] {
  const way = curves.slice(0, 1).map(({ from }) => from);
  for (const { from, control, to } of curves) {
    const bulge = Math.hypot(from.x + to.x - 2 * control.x, from.y + to.y - 2 * control.y);
    const length = Math.hypot(to.x - from.x, to.y - from.y);
    const steps = Math.ceil(Math.sqrt(bulge) + length / 20) || 1;
    for (let step = 1; step <= steps; step += 1) {
      const share = step / steps;
      way.push(between(between(from, control, share), between(control, to, share), share));
    }
  }
  return way;
}

/** Whether these points lie beside a way, one after another in its direction. */
function follows(points: readonly DrawingPoint[], way: readonly DrawingPoint[]): boolean {
  let place = 1;
  return points.every((point) => {
    while (place < way.length && !isBeside(point, way[place - 1], way[place])) place += 1;
    return place < way.length;
  });
}

function isBeside(point: DrawingPoint, from = point, to = point): boolean {
  const width = to.x - from.x;
  const height = to.y - from.y;
  const x = point.x - from.x;
  const y = point.y - from.y;
  const share = Math.max(0, Math.min(1, (x * width + y * height) / (width * width + height * height || 1)));
  return Math.hypot(x - share * width, y - share * height) <= BOUND;
}

const runAlong = (curves: readonly Curve[], others: readonly Curve[]) =>
  follows(wayOf(curves), wayOf(others));

/**
 * Fewer curves for the same line; none if it is straight. One is tried for the whole of it, and then two for each that
 * strays. In the worst case, that ends with the drawn ones.
 */
function smoothed(line: readonly DrawnCurve[]): Curve[] {
  const [first, last] = [line[0], line.at(-1)];
  if (!first || !last) return [];
  const straight = { from: first.from, control: between(first.from, last.to), to: last.to };
  if (runAlong(line, [straight])) return [];
  for (let parts = [partOf(line)]; ; ) {
    const curves = fitted(parts);
    const halved = new Set<Part>();
    for (const [place, part] of parts.entries()) {
      // Two curves may meet a little before or after the end of their parts.
      const near = <Each>(all: readonly Each[]) => all.slice(Math.max(0, place - 1), place + 2);
      const drawnNear = () => near(parts).flatMap((each) => each.drawn);
      if (runAlong(part.drawn, near(curves)) && runAlong(curves.slice(place, place + 1), drawnNear()))
        continue;
      const longer = [part, ...near(parts)].find((each) => each.drawn.length > 1);
      if (longer) halved.add(longer);
    }
    if (halved.size === 0) return curves;
    parts = parts.flatMap((part) => (halved.has(part) ? halves(part) : [part]));
  }
}

function partOf(drawn: readonly DrawnCurve[]): Part {
  const centre = { x: 0, y: 0 };
  const whole = drawn.reduce((sum, { length }) => sum + length, 0);
  for (const { from, control, to, length } of drawn) {
    centre.x += ((from.x + control.x + to.x) / 3) * (length / whole);
    centre.y += ((from.y + control.y + to.y) / 3) * (length / whole);
  }
  return { drawn, centre };
}

/** Two parts of the same weight. */
function halves({ drawn }: Part): Part[] {
  let rest = drawn.reduce((sum, { weight }) => sum + weight, 0) / 2;
  const middle = drawn.findIndex(({ weight }) => {
    rest -= weight;
    return rest < 0;
  });
  const place = Math.max(1, Math.min(drawn.length - 1, middle));
  return [partOf(drawn.slice(0, place)), partOf(drawn.slice(place))];
}

/** A curve for each part: the drawn one, or one with the same centre as all of them. */
function fitted(parts: readonly Part[]): Curve[] {
  const start = parts[0]?.drawn[0]?.from as DrawingPoint;
  const end = parts.at(-1)?.drawn.at(-1)?.to as DrawingPoint;
  let controls = parts.map(({ drawn, centre }) =>
    drawn.length === 1 ? (drawn[0] as Curve).control : centre,
  );
  // A control point also moves the curves beside its own, so that all are in their places only after some rounds.
  for (let round = 0; round < 4; round += 1) {
    controls = joined(start, controls, end).map(({ from, control, to }, place) => {
      const { drawn, centre } = parts[place] as Part;
      if (drawn.length === 1) return control;
      return {
        x: control.x + 1.5 * centre.x - (from.x + control.x + to.x) / 2,
        y: control.y + 1.5 * centre.y - (from.y + control.y + to.y) / 2,
      };
    });
  }
  return joined(start, controls, end, inHalves);
}

/** Only the first curve names its control point. For "t", the next one lies opposite the last, as `joined` has it. */
function written(start: DrawingPoint, [first, ...others]: readonly Curve[], end: DrawingPoint): string {
  const step = (from: DrawingPoint, to: DrawingPoint) => `${to.x - from.x} ${to.y - from.y}`;
  const path = `M${start.x} ${start.y}`;
  if (!first) return `${path}l${start.x === end.x && start.y === end.y ? '0.1 0.1' : step(start, end)}`;
  const smooth = `q${step(first.from, first.control)} ${step(first.from, first.to)}`;
  return [path, smooth, ...others.map(({ from, to }) => `t${step(from, to)}`)].join('');
}
