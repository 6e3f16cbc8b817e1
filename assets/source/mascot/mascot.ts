import { moved } from '@/assets/source/paint';
import { type Arm, arm, shadow } from './arm';
import { body, ROSY, type Skin } from './body';
import { type Face, face } from './face';

/** One creature in many poses: whatever a pose says is about the point between its eyes. */
export interface Pose {
  skin?: Skin;
  face: Face;
  /** Arms whose shoulders lie behind the heart. They may not hide its tip. */
  behind?: Arm[];
  /** What it wears, or has between itself and its hands. */
  held?: string;
  turn?: number;
}

export function mascot({ skin = ROSY, behind = [], held = '', ...pose }: Pose) {
  const heart = body(skin, face(pose.face, skin) + shadow(held));
  return moved(behind.map(arm).join('') + heart + held, 0, 0, pose.turn);
}
