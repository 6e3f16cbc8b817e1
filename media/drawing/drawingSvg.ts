import {
  DRAWING_SIZE,
  DRAWING_STROKE_WIDTH,
  DRAWING_VIEW_BOX,
  type DrawingStroke,
  drawingBackground,
  drawingStrokes,
  parseDrawingPath,
} from './drawingFormat';

const entities: Record<string, string> = { '&': 'amp', '<': 'lt', '>': 'gt', '"': 'quot', "'": 'apos' };

/** Strokes are escaped, because they may be any text that the partner's phone has sent. */
const escaped = (text: string) => text.replace(/[&<>"']/g, (sign) => `&${entities[sign]};`);

const PEN = `fill="none" stroke-width="${DRAWING_STROKE_WIDTH}" stroke-linecap="round" stroke-linejoin="round"`;

/** The drawing as a document for other applications. */
export function drawingSvg(drawing: readonly DrawingStroke[]): string {
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${DRAWING_VIEW_BOX}">`,
    `<rect width="${DRAWING_SIZE.width}" height="${DRAWING_SIZE.height}" fill="${drawingBackground(drawing)}"/>`,
    ...drawingStrokes(drawing)
      .map(parseDrawingPath)
      .map(({ d, color }) => `<path d="${escaped(d)}" stroke="${escaped(color)}" ${PEN}/>`),
    '</svg>',
  ].join('');
}
