import { clamp } from '@/domain/base/numbers';

/** In milliseconds. */
export const PEEK_DURATION = 3800;
export const PEEK_RETREAT_DURATION = 200;

export type PeekPose = {
  /** How far the mascot is lowered behind the card. Lowered by its whole size, it is out of sight. */
  y: number;
  /** How far its hands are lowered. */
  gripY: number;
  /** The opacities of the hands, the closed eyes and the smile. */
  fingers: number;
  blink: number;
  smile: number;
};

function ease(x: number): number {
  'worklet';
  const p = clamp(x, 0, 1);
  return p * p * (3 - 2 * p);
}

function pulse(seconds: number, start: number, end: number, fade: number): number {
  'worklet';
  return ease((seconds - start) / fade) * (1 - ease((seconds - end) / fade));
}

/** The mascot rises, takes hold of the card, blinks, smiles, lets go and sinks, while `t` goes from 0 to 1. */
export function activityPeekPose(t: number, size: number, retreat = 0): PeekPose {
  'worklet';
  const seconds = (t * PEEK_DURATION) / 1000;
  const rise = ease((seconds - 0.18) / 0.5);
  const descent = ease((seconds - 2.85) / 0.65);
  const grasp = ease((seconds - 0.52) / 0.16);
  const release = ease((seconds - 2.77) / 0.14);
  const base = size * (1 - rise + descent);
  const openHands = Math.max(release, Math.min(1, 3 * retreat));
  return {
    y: base + (size - base) * retreat,
    gripY: 2 * (1 - grasp) - 2 * openHands,
    fingers: grasp * (1 - openHands),
    blink: pulse(seconds, 1.24, 1.32, 0.055) * (1 - retreat),
    smile: pulse(seconds, 1.78, 2.55, 0.18) * (1 - retreat),
  };
}
