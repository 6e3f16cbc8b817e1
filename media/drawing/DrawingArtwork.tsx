import { StyleSheet, View } from 'react-native';
import Svg, { Path, Rect } from 'react-native-svg';
import { isDrawable } from '@/domain/base/strokes';
import {
  DRAWING_SIZE,
  DRAWING_STROKE_WIDTH,
  DRAWING_VIEW_BOX,
  type DrawingStroke,
  drawingBackground,
  drawingStrokes,
  parseDrawingPath,
} from './drawingFormat';

type Props = {
  paths: readonly DrawingStroke[];
  /** Whether the drawing covers its box and loses its edges, instead of fitting into it. */
  crop?: boolean;
};

/** A stored drawing, as large as the box around it. */
export function DrawingArtwork({ paths, crop = false }: Props) {
  const background = drawingBackground(paths);
  return (
    <View style={[styles.box, { backgroundColor: background }]}>
      <Svg
        width="100%"
        height="100%"
        viewBox={DRAWING_VIEW_BOX}
        preserveAspectRatio={crop ? 'xMidYMid slice' : 'xMidYMid meet'}
      >
        <Rect {...DRAWING_SIZE} fill={background} />
        <Strokes strokes={drawingStrokes(paths)} />
      </Svg>
    </View>
  );
}

export function Strokes({ strokes }: { strokes: readonly DrawingStroke[] }) {
  return strokes
    .filter(isDrawable)
    .map(parseDrawingPath)
    .map(({ color, d }, place) => (
      <Path
        // biome-ignore lint/suspicious/noArrayIndexKey: strokes come and go only at the end, and two may be equal
        key={place}
        d={d}
        stroke={color}
        strokeWidth={DRAWING_STROKE_WIDTH}
        fill="none"
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    ));
}

const styles = StyleSheet.create({ box: { width: '100%', height: '100%', pointerEvents: 'none' } });
