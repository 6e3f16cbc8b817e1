/*
 * Draws a doodled face by laying the path data of one variant over a shared head outline, all in a
 * 56 by 44 view box.
 */
import Svg, { G, Path } from 'react-native-svg';

const pencil = '#906A60';
const accent = '#C96364';

const outline = 'M27 4C39 3 49 10 49 22C49 34 39 41 27 40.5C15 40 6.5 33 7 22C7.5 11 16 4.5 27 4Z';
/**
 * Starts with an absolute M, so it can be appended to any other path without depending on where
 * that one ended.
 */
const grin = 'M18 24.5Q28 26.5 38.5 24C37 37 20 37.5 18 24.5Z';

type Face = {
  lines: string;
  /** Each dot is a line of almost no length, of which only the round ends show. */
  dots?: string;
  filled?: string;
  /**
   * Painted after `lines`, so it covers the edge of the mouth where they overlap.
   */
  tongue?: string;
  sparks?: string;
};

const laughing: Face = {
  lines: `M17.5 14l5 5m0-5l-5 5M33 13.5l5 5m0-5l-5 5${grin}`,
  tongue: 'M24.5 30Q29 28 33.5 29.5C35.5 41 24.5 42 24.5 30Z',
};
const winking: Face = { lines: 'M16.5 20Q20 14 24 19.5M20 28.5Q31 35 38.5 25', dots: 'M35 17.5h.01' };
const doubtful: Face = {
  lines: 'M16 13.5l8 3M39.5 11l-8 3.5M21 31.5l14-3',
  dots: 'M21 21.5h.01M35 19.5h.01',
};
const beaming: Face = {
  lines: `M16.5 19Q20 13 24 18.5M32 18.5Q35.5 12.5 39.5 18${grin}`,
  sparks: 'M47 7l2.5-4.5M51 11l4-2',
};
const sulking: Face = {
  lines: 'M16.5 14l8 3.5M39.5 13.5l-8 4M20.5 33Q28 25.5 35.5 32.5',
  dots: 'M21.5 22h.01M34.5 22h.01',
};
/**
 * An empty `lines` skips that path; the mouth is the `filled` shape.
 */
const surprised: Face = {
  lines: '',
  dots: 'M21 18h.01M35 17.5h.01',
  filled: 'M28 24.5c5.5 0 5.5 10 0 10s-5.5-10 0-10Z',
  sparks: 'M8 8L4 3.5M48 7.5L52 3',
};

/**
 * The order is what `variant` refers to, so a new face belongs at the end.
 */
const faces = [laughing, winking, doubtful, beaming, sulking, surprised];

/** One of six faces, as if doodled in a margin. It fills its box. */
export function ActivityTileFace({ variant = 0 }: { variant?: number }) {
  // Large numbers wrap: 8 % 6 = 2 gives `doubtful`. A negative or fractional remainder finds no
  // entry and falls back to `laughing`.
  const { lines, dots, filled, tongue, sparks } = faces[variant % faces.length] ?? laughing;
  return (
    <Svg aria-hidden width="100%" height="100%" viewBox="0 0 56 44">
      <G fill="none" strokeLinecap="round" strokeLinejoin="round">
        <Path d={outline} stroke={pencil} strokeWidth={1.8} />
        {lines !== '' && <Path d={lines} stroke={pencil} strokeWidth={2} />}
        {dots && <Path d={dots} stroke={pencil} strokeWidth={4} />}
        {filled && <Path d={filled} fill={pencil} />}
        {tongue && <Path d={tongue} fill={accent} />}
        {sparks && <Path d={sparks} stroke={accent} strokeWidth={2} />}
      </G>
    </Svg>
  );
}
