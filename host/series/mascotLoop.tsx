import { type ReactNode, useState } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import Animated, { css, interpolate } from 'react-native-reanimated';
import { remembered } from '@/domain/base/remembered';
import { useLooking } from '@/platform/running/useLooking';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { useAtRest } from '@/ui/motion/useAtRest';
import { type Choreography, type Keyframes, LOOP_SECONDS } from './mascotLayers';

/** Whether a mascot may move now: not while nobody looks at the screen, nor for people who want less motion. */
export function useMascotMotion(active = true): boolean {
  const looking = useLooking();
  const reduced = useReducedMotion();
  return active && looking && !reduced;
}

/**
 * A mascot that has never moved shows the place `UNMOVED` of its loop, where most layers are visible. A paused one
 * keeps its last pose.
 */
export type MascotLoop = 'unmoved' | 'running' | 'paused';
const UNMOVED = 0.35;

export function useMascotLoop(active: boolean): MascotLoop {
  const allowed = useMascotMotion(active);
  const rests = useAtRest(allowed);
  const moves = allowed && !rests;
  const [moved, setMoved] = useState(moves);
  if (moves && !moved) setMoved(true);
  if (moves) return 'running';
  return moved ? 'paused' : 'unmoved';
}

/**
 * The part of the loop within which a layer jumps from the end of its course back to the beginning. It is far shorter
 * than a frame, so nobody sees the layer on its way back.
 */
const LEAP = 1e-5;

/** The place of a layer in its own course, which begins at 0 and ends just before 1. */
const placeAt = (phase: number, offset: number) => (phase + offset + LEAP / 10) % 1;

function valueAt(place: number, keyframes: Keyframes | undefined, atRest: number): number {
  return keyframes ? interpolate(place, keyframes.at, keyframes.values, 'clamp') : atRest;
}

function pose({ opacity, x, y, degrees, scaleX, scaleY, offset, scaleOffset }: Choreography, phase: number) {
  const place = placeAt(phase, offset);
  const beat = placeAt(phase, scaleOffset ?? offset);
  return {
    opacity: valueAt(place, opacity, 1),
    transform: [
      { translateX: valueAt(place, x, 0) },
      { translateY: valueAt(place, y, 0) },
      { rotate: `${valueAt(place, degrees, 0).toFixed(2)}deg` },
      { scaleX: valueAt(beat, scaleX, 1) },
      { scaleY: valueAt(beat, scaleY, 1) },
    ],
  };
}

/**
 * The movement of a layer as CSS keyframes. These run without JavaScript, in the browser's compositor or on the phone's
 * animation thread.
 */
const course = remembered((moves: Choreography) => {
  const { opacity, x, y, degrees, scaleX, scaleY, offset, scaleOffset = offset } = moves;
  const phases = new Set([0, 1]);
  const turn = (tracks: (Keyframes | undefined)[], ahead: number) => {
    for (const place of tracks.flatMap((track) => track?.at ?? [])) {
      const phase = (place - ahead + 1) % 1;
      phases.add(phase);
      if (place === 1 && phase > LEAP) phases.add(phase - LEAP);
    }
  };
  turn([opacity, x, y, degrees], offset);
  turn([scaleX, scaleY], scaleOffset);
  const frames = [...phases].sort((a, b) => a - b).map((phase) => [`${100 * phase}%`, pose(moves, phase)]);
  return {
    unmoved: pose(moves, UNMOVED),
    moving: {
      animationName: css.keyframes(Object.fromEntries(frames)),
      animationDuration: `${LOOP_SECONDS}s`,
      animationIterationCount: 'infinite',
      animationTimingFunction: 'linear',
    },
  } as const;
});

type Props = {
  loop: MascotLoop;
  moves: Choreography;
  style: StyleProp<ViewStyle>;
  testID?: string;
  children: ReactNode;
};

export function LoopLayer({ loop, moves, style, testID, children }: Props) {
  const { unmoved, moving } = course(moves);
  const movement = loop !== 'unmoved' && [moving, { animationPlayState: loop }];
  return (
    <Animated.View testID={testID} style={[style, unmoved, movement]}>
      {children}
    </Animated.View>
  );
}
