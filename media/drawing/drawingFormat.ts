/** A colour, "|" and SVG path data. A drawing is a list of them, and later ones paint over earlier ones. */
export type DrawingStroke = string;

/** The coordinates in the strokes' paths count in a space of this size, however large the drawing is shown. */
export const DRAWING_SIZE = { width: 320, height: 300 } as const;
export const DRAWING_VIEW_BOX = `0 0 ${DRAWING_SIZE.width} ${DRAWING_SIZE.height}`;
export const DRAWING_STROKE_WIDTH = 3.2;

export const DRAWING_WHITE = '#FFFEFA';
export const DRAWING_GRAPHITE = '#30302E';
/** An entry with this path is no stroke: it carries the colour of the background. */
export const DRAWING_BACKGROUND_PATH = 'M0 0H320V300H0Z';

export type DrawingColor = { name: string; color: string };

export const drawingBrushColors: readonly DrawingColor[] = [
  { name: 'Графит', color: DRAWING_GRAPHITE },
  { name: 'Белый', color: DRAWING_WHITE },
  { name: 'Красный', color: '#FF3C35' },
  { name: 'Розовый', color: '#BA838D' },
  { name: 'Золотистый', color: '#E6BC87' },
  { name: 'Шалфейный', color: '#BBCBA7' },
  { name: 'Лиловый', color: '#D5AECA' },
];

export const drawingBackgroundColors: readonly DrawingColor[] = [
  { name: 'Белый', color: DRAWING_WHITE },
  { name: 'Кремовый', color: '#F0E8DE' },
  { name: 'Розовый', color: '#E8C8CC' },
  { name: 'Лиловый', color: '#D5AECA' },
  { name: 'Шалфейный', color: '#BBCBA7' },
  { name: 'Вишнёвый', color: '#412329' },
  { name: 'Тёмный', color: '#171516' },
];

export const isDarkBackground = (color: string) => color === '#412329' || color === '#171516';

const isColor = (text: string) => /^#[\da-f]{6}$/i.test(text);

export function parseDrawingPath(text: DrawingStroke) {
  const bar = text.indexOf('|');
  const color = bar < 0 ? DRAWING_GRAPHITE : text.slice(0, bar);
  const d = text.slice(bar + 1);
  const background = d === DRAWING_BACKGROUND_PATH && isColor(color);
  return { color, d, background, fill: background ? color : 'none' };
}

const isBackground = (entry: DrawingStroke) => parseDrawingPath(entry).background;

export function drawingBackground(drawing: readonly DrawingStroke[]): string {
  const entry = drawing.find(isBackground);
  return entry ? parseDrawingPath(entry).color : DRAWING_WHITE;
}

export function drawingStrokes(drawing: readonly DrawingStroke[]): DrawingStroke[] {
  return drawing.filter((entry) => !isBackground(entry));
}

/** The form in which a drawing is stored. Without strokes it is empty, whatever the background. */
export function withDrawingBackground(drawing: readonly DrawingStroke[], color: string): DrawingStroke[] {
  const strokes = drawingStrokes(drawing);
  if (strokes.length === 0 || color === DRAWING_WHITE || !isColor(color)) return strokes;
  return [`${color}|${DRAWING_BACKGROUND_PATH}`, ...strokes];
}

export type DrawingPoint = { x: number; y: number };

const written = ({ x, y }: DrawingPoint) => `${x.toFixed(1)} ${y.toFixed(1)}`;

/**
 * The points of a stroke without those that lie closer together than the line is wide. A moving finger gives very many,
 * and these would only make the drawing larger to store.
 */
function thinned(points: readonly DrawingPoint[]): DrawingPoint[] {
  const kept: DrawingPoint[] = [];
  for (const [index, point] of points.entries()) {
    const last = kept.at(-1);
    const isFar = !last || Math.hypot(point.x - last.x, point.y - last.y) >= DRAWING_STROKE_WIDTH;
    if (isFar || index === points.length - 1) kept.push(point);
  }
  return kept;
}

/** A smooth line: quadratic Bézier curves from midpoint to midpoint, with the points as their control points. */
export function makePath(points: readonly DrawingPoint[]): string {
  const [first, ...rest] = thinned(points);
  if (!first) return '';
  // A line too short to see, so that a tap leaves a dot.
  if (rest.length === 0) return `M ${written(first)} l 0.1 0.1`;
  let path = `M ${written(first)}`;
  let last = first;
  for (const point of rest) {
    path += ` Q ${written(last)} ${written({ x: (last.x + point.x) / 2, y: (last.y + point.y) / 2 })}`;
    last = point;
  }
  return `${path} L ${written(last)}`;
}
