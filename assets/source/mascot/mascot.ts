import { moved } from '@/assets/source/paint';
import { type Arm, arm, shadow } from './arm';
import { body, ROSY, type Skin } from './body';
import { type Face, face } from './face';

/** How the mascot looks in one picture. Everything is placed from the point between its eyes. */
export interface Pose {
  skin?: Skin;
  face: Face;
  /** Arms whose shoulders lie behind the heart. */
  behind?: Arm[];
  /** What is drawn in front of the heart and throws a shadow on it: a hat, or arms that lie across. */
  held?: string;
  turn?: number;
}

export function mascot({ skin = ROSY, behind = [], held = '', ...pose }: Pose) {
  const heart = body(skin, face(pose.face, skin) + shadow(held));
  return moved(behind.map(arm).join('') + heart + held, 0, 0, pose.turn);
}
