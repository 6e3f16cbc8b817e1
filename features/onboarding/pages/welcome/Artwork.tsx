import Svg, { ClipPath, Defs, Image, Path } from 'react-native-svg';
import outlines from '@/assets/mascot/generated/native/heart-hug.json';

const picture = require('@/assets/mascot/generated/native/heart-hug.png');

type Props = {
  size: number;
  part: keyof typeof outlines;
  /** The id of the clip path. No other element on the page may have the same id. */
  id: string;
  onLoad?: () => void;
};

/** One part of the heart, its body or an arm, cut out of the whole picture and drawn at its place there. */
export function Artwork({ size, part, id, onLoad }: Props) {
  return (
    <Svg aria-hidden width={size} height={size} viewBox="0 0 512 512">
      <Defs>
        <ClipPath id={id}>
          <Path d={outlines[part]} />
        </ClipPath>
      </Defs>
      <Image href={picture} width={512} height={512} clipPath={`url(#${id})`} onLoad={onLoad} />
    </Svg>
  );
}
