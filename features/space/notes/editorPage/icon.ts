/**
 * Builds inline SVG icons from path data; both elements need the SVG namespace, or the browser
 * would not draw them.
 */
const SVG = 'http://www.w3.org/2000/svg';

export function icon(outline: string): Element {
  const drawing = document.createElementNS(SVG, 'svg');
  drawing.setAttribute('viewBox', '0 0 24 24');
  drawing.appendChild(document.createElementNS(SVG, 'path')).setAttribute('d', outline);
  return drawing;
}

export const photoIcon = () =>
  icon('M6 4h12a3 3 0 0 1 3 3v10a3 3 0 0 1-3 3H6a3 3 0 0 1-3-3V7a3 3 0 0 1 3-3zM3 17l6-6 9 9M16 9h.01');
