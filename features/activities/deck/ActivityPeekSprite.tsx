import Svg, { ClipPath, Defs, Ellipse, G, Image, Rect } from 'react-native-svg';
import { mascotArt } from '@/ui/icons/mascotArt';
import { useDrawingId } from '@/ui/icons/useDrawingId';

export const activityPeekArt = mascotArt.peek;

// Where the parts of the mascot lie in its picture, in a frame of 100 × 100.

/** The share of the mascot's height that shows above the edge of the card. */
export const PEEK_GRIP_LINE = 0.718;
export const PEEK_EYES = { x: 14, y: 38, width: 72, height: 21 } as const;
export const PEEK_MOUTH = { x: 36, y: 55, width: 28, height: 15 } as const;
export const PEEK_HANDS = [
  { cx: 31, cy: 72.2, rx: 7, ry: 4.6 },
  { cx: 71, cy: 72.2, rx: 7, ry: 4.6 },
] as const;

type Props = {
  size: number;
  /** The mascot with open eyes (0), with closed eyes (1), or smiling (2). */
  frame?: 0 | 1 | 2;
  part?: 'eyes' | 'mouth' | 'hands';
};

/** One frame of the peeking mascot, or a part of it. */
export function ActivityPeekSprite({ size, frame = 0, part }: Props) {
  const id = useDrawingId('activity-peek');
  return (
    <Svg aria-hidden width={size} height={size} viewBox="0 0 100 100">
      {part && (
        <Defs>
          <ClipPath id={id}>
            {part === 'hands' ? (
              PEEK_HANDS.map((hand) => <Ellipse key={hand.cx} {...hand} />)
            ) : (
              <Rect {...(part === 'eyes' ? PEEK_EYES : PEEK_MOUTH)} />
            )}
          </ClipPath>
        </Defs>
      )}
      <G clipPath={part && `url(#${id})`}>
        <Image href={activityPeekArt} x={-100 * frame} width={300} height={100} preserveAspectRatio="none" />
      </G>
    </Svg>
  );
}
