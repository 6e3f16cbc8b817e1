/*
 * Pins down the text format of drawings: how points become a path, how an entry is read back,
 * where the background is stored, and how the list is exported as SVG. Strings are compared
 * exactly, because drawings already stored must stay readable.
 */
import { drawingBackground, makePath, parseDrawingPath, withDrawingBackground } from './drawingFormat';
import { drawingSvg } from './drawingSvg';

const stroke = '#FF3C35|M 1.0 2.0';
const behind = (color: string) => `${color}|M0 0H320V300H0Z`;

// With three points, each curve ends halfway to the next point: at (5, 0), then at (10, 5). The
// closing line reaches (10, 10) itself.
test.each([
  [[], ''],
  [[[12.34, 56.78]], 'M 12.3 56.8 l 0.1 0.1'],
  [
    [
      [0, 0],
      [10, 0],
      [10, 10],
    ],
    'M 0.0 0.0 Q 0.0 0.0 5.0 0.0 Q 10.0 0.0 10.0 5.0 L 10.0 10.0',
  ],
])('the points %j make a path', (points, path) => {
  expect(makePath(points.map(([x = 0, y = 0]) => ({ x, y })))).toBe(path);
});

test('a slow finger leaves no more than a quick one', () => {
  const points = Array.from({ length: 2000 }, (_, step) => ({ x: step / 10, y: 50 }));
  // The points lie 0.1 apart, and one is kept about every 3.2 units, so 199.9 units give some 63
  // curves instead of 1999.
  expect(makePath(points).split('Q').length).toBeLessThan(70);
  // The last point is kept however near it is to the one before, so the line ends where the finger
  // did.
  expect(makePath(points)).toMatch(/L 199\.9 50\.0$/);
});

// Only the first bar separates; a later one belongs to the path. Without a bar the whole text is
// the path, in graphite. "red" isn't six hex digits, so that entry counts as a stroke.
test.each([
  [`${stroke}|x`, { color: '#FF3C35', d: 'M 1.0 2.0|x', background: false, fill: 'none' }],
  ['M 1 2', { color: '#30302E', d: 'M 1 2', background: false }],
  [behind('#abcdef'), { background: true, fill: '#abcdef' }],
  [behind('red'), { background: false }],
])('%s is read', (text, parts) => {
  expect(parseDrawingPath(text)).toMatchObject(parts);
});

test('a background is stored once, first, and only under strokes', () => {
  const twice = [stroke, behind('#171516'), behind('#412329')];
  expect(drawingBackground(twice)).toBe('#171516');
  expect(withDrawingBackground(twice, '#F0E8DE')).toEqual([behind('#F0E8DE'), stroke]);
  // White is what a drawing without an entry shows, so it isn't stored.
  expect(withDrawingBackground(twice, '#FFFEFA')).toEqual([stroke]);
  expect(withDrawingBackground(twice, 'red')).toEqual([stroke]);
  expect(withDrawingBackground([], '#171516')).toEqual([]);
});

test('no stroke can put markup into the exported document', () => {
  // Both halves of the entry are escaped, the colour as well as the path.
  expect(drawingSvg([`"red'|M 1 2"/><script>&`])).toBe(
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 300"><rect width="320" height="300" fill="#FFFEFA"/>' +
      '<path d="M 1 2&quot;/&gt;&lt;script&gt;&amp;" stroke="&quot;red&apos;" fill="none" stroke-width="3.2" ' +
      'stroke-linecap="round" stroke-linejoin="round"/></svg>',
  );
});
