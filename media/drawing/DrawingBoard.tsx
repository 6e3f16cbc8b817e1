/*
 * Turns the movement of a finger into strokes and shows them over the background. The pen gesture
 * collects points in the units of the screen, and the board scales them to the drawing's own space
 * and writes them as path text. While the finger is down, that text lives only in the board's
 * state. When the finger lifts, it is handed to the parent, which owns the finished strokes and
 * has to pass them back in for the line to stay visible.
 */
import { type Ref, useImperativeHandle, useMemo, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Gesture, GestureDetector, State } from 'react-native-gesture-handler';
import Svg, { Circle, Rect } from 'react-native-svg';
import { useLatest } from '@/platform/running/useLatest';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { Strokes } from './DrawingArtwork';
import {
  DRAWING_SIZE,
  DRAWING_VIEW_BOX,
  type DrawingPoint,
  type DrawingStroke,
  isDarkBackground,
  makePath,
} from './drawingFormat';

export type DrawingExport = {
  /** The picture as it is drawn now, in Base64. */
  exportPng(): Promise<string>;
};

type Props = {
  strokes: readonly DrawingStroke[];
  background: string;
  brush: string;
  onStroke: (stroke: DrawingStroke) => void;
  exportHandle?: Ref<DrawingExport>;
};

/**
 * In the drawing's units: 7 columns and 5 rows, which leave 40 free at the sides and 50 at the top
 * and bottom. They belong to the exported picture too.
 */
const DOTS = [40, 80, 120, 160, 200, 240, 280].flatMap((x) =>
  [50, 100, 150, 200, 250].map((y) => ({ x, y })),
);

/**
 * Follows one finger at a time. It is a gesture, because a sheet or a list around the board takes plain touches away.
 */
function penGesture(onMove: (points: DrawingPoint[]) => void, onEnd: (points: DrawingPoint[]) => void) {
  // The line in progress. It lives as long as this gesture object, so a gesture built anew in the
  // middle of a line would start without its points.
  let points: DrawingPoint[] = [];
  // Methods of an object: a plain function passed to a gesture becomes a worklet, with its own copy of `points`.
  const pen = {
    // Serves both the first touch and each move. A repeated place is skipped, so more than one
    // point means that the finger has really moved, which `lift` relies on.
    add({ x, y }: DrawingPoint) {
      const last = points.at(-1);
      if (last?.x === x && last.y === y) return;
      points = [...points, { x, y }];
      onMove(points);
    },
    lift({ state, numberOfPointers }: { state: State; numberOfPointers: number }) {
      // A second finger, such as the thumb that holds the phone, ends a line. A tap never becomes a drag, but it leaves
      // a dot. Only a touch that the system cancels leaves nothing.
      const stays = numberOfPointers > 1 ? points.length > 1 : state !== State.CANCELLED;
      // Called even for a dropped line, with no points, so that the board can clear its preview.
      onEnd(stays ? points : []);
      points = [];
    },
  };
  // `onFinalize` also runs for a touch that never became a pan, while `onEnd` would miss a tap.
  return Gesture.Pan()
    .withTestId('drawing-pen')
    .runOnJS(true)
    .minDistance(0)
    .maxPointers(1)
    .onBegin(pen.add)
    .onUpdate(pen.add)
    .onFinalize(pen.lift);
}

export function DrawingBoard({ strokes, background, brush, onStroke, exportHandle }: Props) {
  const picture = useRef<Svg>(null);
  // Until the layout is known, or when it reports 0, the drawing's own width stands in, which
  // gives a factor of 1 and no division by zero.
  const [width, setWidth] = useState<number>(DRAWING_SIZE.width);
  const [open, setOpen] = useState('');

  // One factor does for both axes, because the board keeps the proportions of the drawing. On a
  // board 360 wide it is 320 / 360, so (180, 90) becomes (160, 80).
  const strokeOf = (points: DrawingPoint[]) => {
    const scale = DRAWING_SIZE.width / width;
    return `${brush}|${makePath(points.map(({ x, y }) => ({ x: x * scale, y: y * scale })))}`;
  };
  const follow = useLatest((points: DrawingPoint[]) => setOpen(strokeOf(points)));
  const finish = useLatest((points: DrawingPoint[]) => {
    setOpen('');
    if (points.length > 0) onStroke(strokeOf(points));
  });
  // Each new point renders the board again, so `follow` and `finish` must stay the same functions
  // between renders, or the gesture would be replaced during a line.
  const pen = useMemo(() => penGesture(follow, finish), [follow, finish]);

  useImperativeHandle(exportHandle, () => ({
    exportPng: () =>
      new Promise((resolve, reject) => {
        // The picture arrives through a callback, hence the promise. Without a mounted canvas it
        // rejects instead of waiting.
        if (picture.current) picture.current.toDataURL(resolve);
        else reject(new Error('Холст недоступен'));
      }),
  }));

  const dark = isDarkBackground(background);
  const dots = dark ? 'rgba(240,232,222,.12)' : 'rgba(48,48,46,.10)';
  const hint = dark ? C.muted : C.line;
  return (
    <GestureDetector gesture={pen}>
      <View
        accessible
        role="img"
        aria-label="Холст. Нарисуйте пальцем"
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width || DRAWING_SIZE.width)}
        style={[styles.board, { backgroundColor: background }]}
      >
        <View style={styles.layer}>
          <Svg ref={picture} width="100%" height="100%" viewBox={DRAWING_VIEW_BOX}>
            <Rect {...DRAWING_SIZE} fill={background} />
            {DOTS.map(({ x, y }) => (
              <Circle key={`${x} ${y}`} cx={x} cy={y} r={0.8} fill={dots} />
            ))}
            <Strokes strokes={strokes} />
            {open ? <Strokes strokes={[open]} /> : null}
          </Svg>
        </View>
        {strokes.length === 0 && !open && (
          <View style={[styles.layer, styles.placeholder]}>
            <Icon name="edit-3" size={26} color={hint} />
            <Txt size={13} color={hint} style={styles.centred}>
              Здесь начинается ваш шедевр
            </Txt>
          </View>
        )}
      </View>
    </GestureDetector>
  );
}

/**
 * The layers let touches through to the board, which carries the gesture.
 */
const styles = StyleSheet.create({
  board: {
    width: '100%',
    aspectRatio: DRAWING_SIZE.width / DRAWING_SIZE.height,
    borderRadius: 24,
    borderWidth: 1,
    borderColor: C.line,
    overflow: 'hidden',
  },
  layer: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  placeholder: { alignItems: 'center', justifyContent: 'center', gap: 10, padding: 16 },
  centred: { textAlign: 'center' },
});
