import type { SeriesState } from './seriesArt';
import {
  emberPositions,
  iceCrystals,
  iceGlints,
  normalSparkPaths,
  seriesSparkCores,
  warmSparkPaths,
} from './seriesParticles';

/**
 * How one property changes during the loop, which goes from 0 to 1. At `at[i]` the property is `values[i]`, and it
 * changes evenly from one of these values to the next.
 */
export type Keyframes = { at: number[]; values: number[] };

/** How one layer moves. All layers read the same loop, each at an offset of its own. */
export type Choreography = {
  offset: number;
  opacity: Keyframes;
  x?: Keyframes;
  y?: Keyframes;
  scaleX?: Keyframes;
  scaleY?: Keyframes;
  degrees?: Keyframes;
  /** The offset of `scaleX` and `scaleY`, where it differs from the layer's. */
  scaleOffset?: number;
};

export type Box = { left: number; top: number; width: number; height: number };

export type MascotLayer = {
  shape: 'haze' | 'flame' | 'crystal' | 'ember' | 'spark' | 'glint';
  box: Box;
  moves: Choreography;
};

export const LOOP_SECONDS = 6;

const frames = (at: number[], values: number[]): Keyframes => ({ at, values });
const from = (start: number, end: number) => frames([0, 1], [start, end]);
export const swell = (rest: number, peak: number) => frames([0, 0.5, 1], [rest, peak, rest]);
const scaled = (scale: Keyframes) => ({ scaleX: scale, scaleY: scale });
const delayed = (delay: number) => -delay / LOOP_SECONDS;

type Layers = Record<'behind' | 'before', MascotLayer[]>;

/**
 * The layers by state and size. All mascots get the same objects, since `mascotLoop.tsx` remembers the keyframes that
 * it has made for an object.
 */
const known = new Map<string, Layers>();

/** What moves behind and before the picture of the mascot, from the bottom up. */
export function mascotLayers(state: SeriesState, size: number): Layers {
  const key = `${state} ${size}`;
  const layers = known.get(key) ?? drawLayers(state, size);
  known.set(key, layers);
  return layers;
}

function drawLayers(state: SeriesState, size: number): Layers {
  if (state === 'cold') return { behind: crystals(size), before: glints(size) };
  return {
    behind: state === 'warm' ? [...flames(size), ...embers(size)] : [],
    before: [...cores(state, size), ...risingSparks(state, size)],
  };
}

/** The length of one unit: the mascot's pictures are drawn on a grid of 352 by 352 units. */
const unit = (size: number) => size / 352;

function around(x: number, y: number, units: number, size: number): Box {
  const side = units * unit(size);
  return { left: x * size - side / 2, top: y * size - side / 2, width: side, height: side };
}

const flames = (size: number) =>
  [swell(0.25, 0.47), swell(0.86, 1)].map(
    (opacity, index): MascotLayer => ({
      shape: index === 0 ? 'haze' : 'flame',
      box: { left: -0.05 * size, top: 0.06 * size, width: 1.1 * size, height: 0.49 * size },
      moves: {
        offset: 0.23 * index,
        opacity,
        scaleX: swell(1, 1.025),
        scaleY: frames([0, 0.27, 0.58, 0.79, 1], [0.93, 1.12, 0.98, 1.08, 0.93]),
        degrees: swell(-1.5, 1.5),
      },
    }),
  );

const embers = (size: number) =>
  emberPositions.map((left, index): MascotLayer => {
    const u = unit(size);
    const side = (index % 3 === 0 ? 5 : 3) * u;
    return {
      shape: 'ember',
      box: { left: (left / 100) * size, top: 0.31 * size, width: side, height: side },
      moves: {
        offset: 0.0617 * index,
        opacity: frames([0, 0.14, 0.65, 1], [0, 1, 0.65, 0]),
        x: from(0, (index % 2 === 0 ? 17 + index : -18 - index) * u),
        y: from(0, -95 * u),
      },
    };
  });

const cores = (state: 'normal' | 'warm', size: number) =>
  seriesSparkCores[state].map(
    ([x, y, units], index): MascotLayer => ({
      shape: 'spark',
      box: around(x, y, units, size),
      moves: {
        offset: 0.18 * index,
        opacity: state === 'warm' ? swell(0.44, 0.86) : swell(0.66, 1),
        // All cores grow and shrink at the same time, like one heart.
        scaleOffset: 0,
        ...scaled(swell(0.78, 1.18)),
      },
    }),
  );

const risingSparks = (state: 'normal' | 'warm', size: number) =>
  (state === 'warm' ? warmSparkPaths : normalSparkPaths).map(([dx, dy, delay], index): MascotLayer => {
    const left = state === 'warm' ? 47 + 3 * (index % 3) : 44 + 3 * (index % 5);
    return {
      shape: 'spark',
      box: around(left / 100, 0.79, (state === 'warm' ? 6 : 8) + 2 * (index % 4), size),
      moves: {
        offset: delayed(delay),
        opacity: frames([0, 0.12, 0.66, 1], [0, 1, 0.9, 0]),
        x: from(0, dx * 0.0028 * size),
        y: from(0, dy * 0.0025 * size),
        ...scaled(from(0.2, 1.6)),
      },
    };
  });

const crystals = (size: number) =>
  iceCrystals.map(([left, top, degrees, delay, width, height]): MascotLayer => {
    const u = unit(size);
    return {
      shape: 'crystal',
      box: { left: (left / 100) * size, top: (top / 100) * size, width: width * u, height: height * u },
      moves: {
        offset: delayed(delay),
        opacity: frames([0, 0.48, 1], [0.36, 0.8, 0.36]),
        y: swell(2 * u, -3 * u),
        degrees: from(degrees, degrees),
      },
    };
  });

const glints = (size: number) =>
  iceGlints.map(
    ([left, top, delay, units]): MascotLayer => ({
      shape: 'glint',
      box: around(left / 100, top / 100, units, size),
      moves: {
        offset: delayed(delay),
        opacity: frames([0, 0.08, 0.3, 0.55, 0.77, 1], [0, 0, 1, 0.62, 0, 0]),
        ...scaled(frames([0, 0.3, 0.55, 1], [0.3, 1.25, 0.8, 0.3])),
      },
    }),
  );
