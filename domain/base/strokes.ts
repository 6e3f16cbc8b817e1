const number = String.raw`-?\d{1,6}(?:\.\d{1,9})?`;
const and = '(?: *, *| +)';
const point = number + and + number;
const segment = new RegExp(
  ` *(?:[mlt] *${point}|[hv] *${number}|[sq] *${point}${and}${point}|c *${point}${and}${point}${and}${point}|z) *`,
  'iy',
);

/** Whether a text is complete SVG path data. Android ends the application when it has to draw anything else. */
function isPathData(text: string): boolean {
  if (text && !/^ *m/i.test(text)) return false;
  for (let end = 0; end < text.length; end = segment.lastIndex) {
    segment.lastIndex = end;
    if (!segment.test(text)) return false;
  }
  return true;
}

export const isDrawable = (stroke: string): boolean => isPathData(stroke.slice(stroke.indexOf('|') + 1));
