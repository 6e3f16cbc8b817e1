import { brush, type Line, type Point, through } from './vector';

/**
 * Paint and light. Unless a scene has a light of its own, things are lit from the upper left. They turn into shade by
 * way of a fine spray, as on a printed poster.
 */

let made = 0;
const fresh = (name: string) => `${name}${++made}`;

export const blurred = (radius: number) => `style="filter:blur(${radius}px)"`;

/** Softens a shape's edge into a spray of dots. The dots are `grain` units wide. */
export const sprayed = (colour: string, radius: number, grain = 1.1) =>
  `filter="url(#spray_${colour.slice(1)}_${radius}_${grain})"`;

export function shape(d: string, fill: string, attributes = ''): string {
  return `<path d="${d}" fill="${fill}" ${attributes}/>`;
}

export const oval = (x: number, y: number, rx: number, ry: number, fill: string, attributes = '') =>
  `<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="${fill}" ${attributes}/>`;

/** A patch of colour that fades out towards its edge. If it were `blurred`, a PNG of 256 colours would show rings. */
export function haze(x: number, y: number, rx: number, ry: number, colour: string): string {
  const id = fresh('haze');
  const stops = [0.9, 0.75, 0.42, 0.13, 0].map(
    (opacity, index) => `<stop offset="${index / 4}" stop-color="${colour}" stop-opacity="${opacity}"/>`,
  );
  return `<radialGradient id="${id}">${stops.join('')}</radialGradient>${oval(x, y, rx, ry, `url(#${id})`)}`;
}

/** A form with a soft outline through the points of a line. */
export const form = (line: Line, fill: string, attributes = '') => shape(through(line), fill, attributes);

export const stroke = (line: Line, fill: string, attributes = '') => shape(brush(line), fill, attributes);

export function group(content: string, attributes = ''): string {
  return `<g ${attributes}>${content}</g>`;
}

export const moved = (content: string, x: number, y: number, turn = 0, sx = 1, sy = sx) =>
  group(content, `transform="translate(${x} ${y}) rotate(${turn}) scale(${sx} ${sy})"`);

/** Shows the content only where one of the outlines lies. */
export function within(outlines: readonly string[], content: string): string {
  const id = fresh('clip');
  const paths = outlines.map((d) => `<path d="${d}"/>`).join('');
  return `<clipPath id="${id}">${paths}</clipPath><g clip-path="url(#${id})">${content}</g>`;
}

export interface Matter {
  base: string;
  light?: string;
  shade?: string;
}

/**
 * A solid thing, lit from one side. Light and shade reach `reach` units inwards. `from` is where the light comes
 * from, as seen from the thing.
 */
export function solid(
  d: string,
  matter: Matter,
  reach = 16,
  from: Point = [-0.6, -0.8],
  details = '',
): string {
  const edge = (distance: number, fill: string | undefined) =>
    fill
      ? `<path d="M-500 -300H1500V1100H-500Z${d}" fill-rule="evenodd" fill="${fill}"
          transform="translate(${from[0] * distance} ${from[1] * distance})" ${sprayed(fill, round(reach * 0.45))}/>`
      : '';
  return within(
    [d],
    shape(d, matter.base) + edge(reach, matter.shade) + edge(-reach, matter.light) + details,
  );
}

const round = (value: number) => Math.round(value * 10) / 10;

/** The whole SVG picture: the content, and the filters for its sprays. */
export function drawing(viewBox: readonly [number, number, number, number], content: string): string {
  const sprays = new Set(content.match(/spray_[0-9A-Fa-f]{6}_[\d.]+_[\d.]+/g));
  const definitions = [...sprays].map((id) => {
    const [, colour, radius, grain] = id.split('_');
    return `<filter id="${id}" x="-30%" y="-30%" width="160%" height="160%" color-interpolation-filters="sRGB">
      <feGaussianBlur in="SourceAlpha" stdDeviation="${radius}" result="soft"/>
      <feTurbulence type="fractalNoise" baseFrequency="${round(10 / Number(grain)) / 10}" numOctaves="2" seed="7"/>
      <feColorMatrix values="0 0 0 0 0  0 0 0 0 0  0 0 0 0 0  1.3 0 0 0 -.15" result="noise"/>
      <feComposite in="soft" in2="noise" operator="arithmetic" k2=".5" k3=".5"/>
      <feComponentTransfer><feFuncA type="linear" slope="9" intercept="-4.5"/></feComponentTransfer>
      <feOffset result="dots"/>
      <feFlood flood-color="#${colour}"/>
      <feComposite in2="dots" operator="in"/>
    </filter>`;
  });
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${viewBox.join(' ')}"><defs>${definitions.join('')}</defs>${content}</svg>`;
}
