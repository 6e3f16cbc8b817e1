/** The particles around the mascot. A particle with a delay of -2 is two seconds ahead in the loop. */

export type SparkPath = readonly [dx: number, dy: number, delay: number];

export const normalSparkPaths: readonly SparkPath[] = [
  [-25, -46, -0.8],
  [28, -60, -1.4],
  [-45, -32, -2.1],
  [42, -43, -3.2],
  [-9, -68, -2.9],
  [13, -38, -3.8],
  [-37, -57, -1.7],
  [38, -62, -0.4],
  [-18, -37, -3.1],
  [22, -51, -2.5],
  [-51, -22, -1.2],
  [49, -29, -3.4],
  [-5, -54, -4.3],
  [8, -72, -2.2],
];

export const warmSparkPaths: readonly SparkPath[] = [
  [-17, -29, -0.7],
  [20, -36, -1.7],
  [-8, -40, -3.1],
  [12, -23, -2.4],
  [27, -18, -3.7],
  [-31, -20, -1.2],
  [34, -33, -2.6],
  [-13, -52, -3.3],
  [8, -47, -1.9],
];

/**
 * A spark that grows and shrinks. `x` and `y` of its centre are fractions of the mascot's size. `units` is its side:
 * the mascot is 352 units wide.
 */
type Core = readonly [x: number, y: number, units: number];

export const seriesSparkCores: Record<'normal' | 'warm', readonly Core[]> = {
  normal: [
    [0.5, 0.755, 32],
    [0.38, 0.745, 20],
    [0.62, 0.745, 20],
    [0.44, 0.8, 13],
    [0.56, 0.79, 13],
  ],
  warm: [
    [0.5, 0.755, 34],
    [0.4, 0.74, 24],
    [0.61, 0.75, 22],
    [0.44, 0.81, 12],
    [0.56, 0.815, 10],
    [0.48, 0.69, 10],
    [0.66, 0.79, 11],
  ],
};

/** `left` and `top` of the centre are per cent of the mascot's size. The side is in units: the mascot is 352 wide. */
type Glint = readonly [left: number, top: number, delay: number, units: number];

export const iceGlints: readonly Glint[] = [
  [10, 42, -0.3, 23],
  [85, 46, -2.7, 20],
  [48, 91, -3.3, 24],
  [20, 71, -1.8, 18],
  [77, 72, -3.4, 21],
  [25, 23, -1.1, 18],
  [72, 23, -2.1, 20],
  [6, 57, -3.8, 14],
];

/** `left` and `top` are per cent of the mascot's size. `width` and `height` are in units: the mascot is 352 wide. */
type Shard = readonly [
  left: number,
  top: number,
  degrees: number,
  delay: number,
  width: number,
  height: number,
];

export const iceCrystals: readonly Shard[] = [
  [7, 35, -24, -0.3, 16, 39],
  [87, 40, 22, -2.1, 17, 40],
  [24, 13, -17, -1.3, 13, 29],
  [72, 14, 18, -3.2, 14, 31],
  [29, 80, -28, -2.8, 14, 32],
  [64, 81, 27, -0.8, 13, 30],
];

/** The left edge of each ember, in per cent of the mascot's size. */
export const emberPositions = [9, 18, 27, 36, 45, 54, 63, 72, 81, 90, 31, 68];
