import Svg, { ClipPath, Defs, Path, RadialGradient, Rect, Stop } from 'react-native-svg';
import { useDrawingId } from '@/ui/icons/useDrawingId';
import { BRAND_LIGHT, BRAND_PATH, BRAND_SHADES, BRAND_VIEW_BOX } from './mark';

type Props = {
  /** Without one, the mark shows in its own colours. */
  color?: string;
  size?: number;
};

/** The application's mark. Screen readers skip it, so whatever it stands for has to be said in words beside it. */
export function ConnectionMark({ color, size = 50 }: Props) {
  const mark = useDrawingId('mark');
  if (color) {
    return (
      <Svg aria-hidden width={size} height={size} viewBox={BRAND_VIEW_BOX}>
        <Path d={BRAND_PATH} fill={color} fillRule="evenodd" />
      </Svg>
    );
  }
  const [x, y, width, height] = BRAND_VIEW_BOX.split(' ');
  return (
    <Svg aria-hidden width={size} height={size} viewBox={BRAND_VIEW_BOX}>
      <Defs>
        <ClipPath id={mark}>
          <Path clipRule="evenodd" d={BRAND_PATH} />
        </ClipPath>
        <RadialGradient id={`${mark}-light`} {...BRAND_LIGHT}>
          {BRAND_SHADES.map(({ offset, color: shade }) => (
            <Stop key={offset} offset={offset} stopColor={shade} />
          ))}
        </RadialGradient>
      </Defs>
      <Rect
        x={x}
        y={y}
        width={width}
        height={height}
        fill={`url(#${mark}-light)`}
        clipPath={`url(#${mark})`}
      />
    </Svg>
  );
}
