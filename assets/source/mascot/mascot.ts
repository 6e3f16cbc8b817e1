import { moved } from '@/assets/source/paint';
import type { Line } from '@/assets/source/vector';
import { type Arm, arm, shadow } from './arm';
import { type Build, body, fuse, RED, type Skin } from './body';
import { type Face, face } from './face';

/** One creature in many poses: whatever a pose says is about the point between its eyes. */
export interface Pose {
  build?: Build;
  skin?: Skin;
  face?: Face;
  /** Arms whose shoulders lie behind the heart, and those that reach over it. */
  behind?: Arm[];
  front?: Arm[];
  cord?: Line;
  /** The size of the spark on the fuse. */
  spark?: number;
  /** What it has between itself and its hands. */
  held?: string;
  turn?: number;
}

export function mascot({
  build,
  skin = RED,
  behind = [],
  front = [],
  cord,
  spark,
  held = '',
  turn = 0,
  ...pose
}: Pose) {
  const dressed = (limb: Arm): Arm => ({ skin, ...limb });
  return moved(
    [
      ...behind.map((limb) => arm(dressed(limb))),
      body(build, skin, face(pose.face ?? {}, skin) + front.map((limb) => shadow(dressed(limb))).join('')),
      fuse(cord, spark),
      held,
      ...front.map((limb) => arm({ melts: true, ...dressed(limb) })),
    ].join(''),
    0,
    0,
    turn,
  );
}
