import Svg, { Path, SvgXml } from 'react-native-svg';
import { useDrawingId } from '@/ui/icons/useDrawingId';
import { BRAND_PATH, BRAND_SVG, BRAND_VIEW_BOX } from './mark';

type Props = {
  /** Without one, the mark shows in its own colours. */
  color?: string;
  size?: number;
};

/** The application's mark. It decorates: whoever shows it says in words what it stands for. */
export function ConnectionMark({ color, size = 50 }: Props) {
  const mark = useDrawingId('mark');
  if (color) {
    return (
      <Svg aria-hidden width={size} height={size} viewBox={BRAND_VIEW_BOX}>
        <Path d={BRAND_PATH} fill={color} fillRule="evenodd" />
      </Svg>
    );
  }
  // Both ids of the document begin with this name.
  const xml = BRAND_SVG.replace(/(id="|#)mark/g, `$1${mark}`);
  return <SvgXml aria-hidden xml={xml} width={size} height={size} />;
}
