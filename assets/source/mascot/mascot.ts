import { moved } from '@/assets/source/paint';
import { type Arm, arm, shadow } from './arm';
import { body, ROSY, type Skin } from './body';
import { type Face, face } from './face';

/** One creature in many poses: whatever a pose says is about the point between its eyes. */
export interface Pose {
  skin?: Skin;
  face: Face;
  /** Arms whose shoulders lie behind the heart, and those that reach over it. Neither may hide its tip. */
  behind?: Arm[];
  front?: Arm[];
  /** Light on the heart itself. */
  shine?: string;
  /** What it wears, or has between itself and its hands. */
  held?: string;
  turn?: number;
}

export function mascot({ skin = ROSY, behind = [], front = [], shine = '', held = '', ...pose }: Pose) {
  const before = held + front.map(arm).join('');
  const heart = body(skin, shine + face(pose.face, skin) + shadow(before));
  return moved(behind.map(arm).join('') + heart + before, 0, 0, pose.turn);
}
