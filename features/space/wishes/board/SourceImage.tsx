import { useRef } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import type { Wish } from '@/domain/records/wishes';
import { WishImage } from '@/features/space/wishes/WishImage';
import { grabbable } from '@/platform/input/ownTouches';
import type { Point } from '@/store/wishes/boardGeometry';
import { Icon } from '@/ui/icons/Icon';
import { Pressable } from '@/ui/motion/Pressable';
import { C } from '@/ui/tokens';
import { type SourceGestureMode, sourceGestureMode } from './sourceGestureMode';
import { keepsTouches, touchPoints } from './touches';

export const SOURCE_SIDE = 66;

type Props = {
  wish: Wish;
  placed: boolean;
  selected: boolean;
  onSelect: () => void;
  /** Called in place of `onSelect` when somebody presses the cover by keyboard or screen reader. */
  onAccessibleAdd: () => void;
  onDrag: (point: Point) => void;
  onDrop: (point: Point) => void;
  onCancel: () => void;
  /** Called when a finger comes down on the cover, before it is clear whether it taps, drags or scrolls. */
  onScrollStart: () => void;
  onScrollMove: (dx: number) => void;
};

/** A cover in the strip. It is tapped, dragged up onto the board, or pulled sideways with the whole strip. */
export function SourceImage(props: Props) {
  const { wish, placed, selected, onAccessibleAdd } = props;
  const touch = useRef<{ from: Point; point: Point; mode: SourceGestureMode } | null>(null);

  const grant = (event: GestureResponderEvent) => {
    const [point] = touchPoints(event);
    touch.current = point ? { from: point, point, mode: 'pending' } : null;
    props.onScrollStart();
    // Returning true keeps the phone's own scroll views from taking over the touch.
    return true;
  };
  const move = (event: GestureResponderEvent) => {
    const [point] = touchPoints(event);
    if (!point || !touch.current) return;
    const { from } = touch.current;
    const mode = sourceGestureMode(touch.current.mode, point.x - from.x, point.y - from.y);
    touch.current = { from, point, mode };
    if (mode === 'drag') props.onDrag(point);
    if (mode === 'scroll') props.onScrollMove(point.x - from.x);
  };
  const release = () => {
    const ended = touch.current;
    touch.current = null;
    if (ended?.mode === 'drag') props.onDrop(ended.point);
    if (ended?.mode === 'pending') props.onSelect();
  };

  return (
    <View
      {...keepsTouches}
      onStartShouldSetResponderCapture={() => true}
      onResponderGrant={grant}
      onResponderMove={move}
      onResponderRelease={release}
      onResponderTerminate={props.onCancel}
      style={grabbable}
    >
      <Pressable
        role="button"
        aria-label={placed ? `${wish.title} – на доске` : wish.title}
        accessibilityHint={
          placed
            ? 'Перетащи на доску или нажми, чтобы найти фото.'
            : 'Нажми, чтобы добавить в центр доски, или перетащи вверх.'
        }
        accessibilityActions={[
          { name: 'activate', label: placed ? 'Показать на доске' : 'Добавить на доску' },
        ]}
        onAccessibilityAction={onAccessibleAdd}
        onPress={onAccessibleAdd}
        style={[styles.cover, selected && styles.selected]}
      >
        <WishImage wish={wish} style={[styles.picture, placed && styles.used]} />
        {placed && (
          <View style={styles.mark}>
            <Icon name="check-circle" size={16} />
          </View>
        )}
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  cover: {
    width: SOURCE_SIDE,
    height: SOURCE_SIDE,
    overflow: 'hidden',
    borderRadius: 12,
    borderWidth: 2,
    borderColor: C.line,
    // The view around it handles all touches. Without this, a browser would also send a click here after each gesture.
    pointerEvents: 'none',
  },
  selected: { borderColor: C.orange },
  picture: { flex: 1 },
  used: { opacity: 0.65 },
  mark: { position: 'absolute', right: 3, bottom: 3, padding: 2, borderRadius: 10, backgroundColor: C.card },
});
