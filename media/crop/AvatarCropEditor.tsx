import { useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { type GestureResponderEvent, Image, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useCloudMediaUri } from '@/cloud/media/useCloudMediaUri';
import { movedBySteps } from '@/platform/input/keyControl';
import { grabbable } from '@/platform/input/ownTouches';
import { watchWheelZoom } from '@/platform/input/wheelZoom';
import { useLatest } from '@/platform/running/useLatest';
import { FormScrollLock } from '@/ui/keyboard/formScrollLock';
import { C } from '@/ui/tokens';
import {
  type AvatarCrop,
  type AvatarPhotoDraft,
  avatarCropBounds,
  type CropGrip,
  coverScale,
  draggedAvatarCrop,
  INITIAL_AVATAR_CROP,
  type Point,
  restoredAvatarCrop,
} from './avatarCrop';

type Props = {
  uri: string;
  /** In pixels. */
  image: { width: number; height: number };
  /** The result is being saved. */
  busy?: boolean;
  /** An earlier crop to go on with. It is ignored when it is of another picture. */
  initialDraft?: AvatarPhotoDraft;
  /**
   * Called at the start and after every change, but also whenever the function is another one: so pass the same one at
   * every render.
   */
  onChange: (crop: AvatarCrop, side: number) => void;
  /** Called when the fingers have left the picture, and after every step by mouse wheel, keyboard or screen reader. */
  onCommit?: (crop: AvatarCrop, side: number) => void;
};

const ZOOM = 0.2;
/** How far one step moves the picture, as a part of the width of the round crop window. */
const SHIFT = 0.1;

/** What a screen reader or a keyboard does in place of the fingers' gestures, by the name of the action. */
const steps: Record<string, { label: string; scale?: number; x?: number; y?: number }> = {
  increment: { label: 'Увеличить фото', scale: ZOOM },
  decrement: { label: 'Уменьшить фото', scale: -ZOOM },
  left: { label: 'Сдвинуть влево', x: -SHIFT },
  right: { label: 'Сдвинуть вправо', x: SHIFT },
  up: { label: 'Сдвинуть вверх', y: -SHIFT },
  down: { label: 'Сдвинуть вниз', y: SHIFT },
};
const actions = Object.entries(steps).map(([name, { label }]) => ({ name, label }));

/**
 * A round window in which a picture is moved and zoomed until it fits. The crop stays when `uri` changes, so another
 * picture needs an editor with another `key`.
 */
export function AvatarCropEditor({ uri, image, busy = false, initialDraft, onChange, onCommit }: Props) {
  const side = Math.min(240, useWindowDimensions().width - 64);
  const shown = useCloudMediaUri(uri);
  const view = useRef<View>(null);
  const lockScroll = useContext(FormScrollLock);
  const [crop, setCrop] = useState(() =>
    initialDraft?.uri === uri ? restoredAvatarCrop(initialDraft, side) : INITIAL_AVATAR_CROP,
  );
  // Several touch events may come between two renders, and each has to go on from the crop of the one before.
  const latest = useRef(crop);
  const grip = useRef<(CropGrip & { middle: Point }) | null>(null);

  useLayoutEffect(() => onChange(crop, side), [crop, side, onChange]);
  useEffect(() => () => lockScroll(false), [lockScroll]);

  const change = (next: AvatarCrop) => {
    latest.current = next;
    setCrop(next);
  };
  const choose = (next: AvatarCrop) => {
    if (busy) return;
    change(avatarCropBounds(next, image, side));
    onCommit?.(latest.current, side);
  };
  const wheel = useLatest((by: number) => choose({ ...latest.current, scale: latest.current.scale * by }));
  const step = useLatest((name: string) => {
    const before = latest.current;
    const { scale = 0, x = 0, y = 0 } = steps[name] ?? {};
    choose({ scale: before.scale + scale, x: before.x + x * side, y: before.y + y * side });
  });
  useEffect(() => {
    if (view.current) return watchWheelZoom(view.current, wheel);
  }, [wheel]);

  const take = ({ nativeEvent }: GestureResponderEvent) => {
    const touches = touchesOf(nativeEvent);
    const [first] = touches;
    if (!first) return;
    const middle = {
      x: first.pageX - first.locationX + side / 2,
      y: first.pageY - first.locationY + side / 2,
    };
    grip.current = { crop: latest.current, fingers: from(middle, touches), middle };
  };
  const drag = (event: GestureResponderEvent) => {
    if (busy) return;
    const touches = touchesOf(event.nativeEvent);
    const held = grip.current;
    if (held?.fingers.length !== touches.length) take(event);
    else change(draggedAvatarCrop(held, from(held.middle, touches), image, side));
  };
  const release = () => {
    grip.current = null;
    lockScroll(false);
    onCommit?.(latest.current, side);
  };

  const free = () => !busy;
  const cover = coverScale(image, side, 1);
  const [width, height] = [image.width * cover, image.height * cover];
  return (
    <View style={styles.column}>
      <View
        ref={view}
        accessible
        role="slider"
        aria-label="Выбор области фото"
        aria-valuemin={100}
        aria-valuemax={400}
        aria-valuenow={Math.round(100 * crop.scale)}
        aria-disabled={busy}
        {...movedBySteps(actions, step)}
        onStartShouldSetResponder={free}
        onStartShouldSetResponderCapture={free}
        onMoveShouldSetResponder={free}
        onMoveShouldSetResponderCapture={free}
        onResponderTerminationRequest={() => false}
        onResponderGrant={(event) => {
          lockScroll(true);
          take(event);
          // On a phone, this stops a scroll view around the editor from taking over the touch.
          return true;
        }}
        onResponderStart={take}
        onResponderEnd={take}
        onResponderMove={drag}
        onResponderRelease={release}
        onResponderTerminate={release}
        onTouchStart={() => {
          if (!busy) lockScroll(true);
        }}
        onTouchEnd={({ nativeEvent }) => {
          if (nativeEvent.touches.length === 0) lockScroll(false);
        }}
        onTouchCancel={() => lockScroll(false)}
        style={[styles.window, { width: side, height: side, borderRadius: side / 2 }, grabbable]}
      >
        <View style={styles.picture}>
          <Image
            source={{ uri: shown }}
            fadeDuration={0}
            // Keeps all pixels: the picture may be zoomed to four times the size of its frame.
            resizeMethod="scale"
            style={{
              left: (side - width) / 2 - 1,
              top: (side - height) / 2 - 1,
              width,
              height,
              transform: [{ translateX: crop.x }, { translateY: crop.y }, { scale: crop.scale }],
            }}
          />
        </View>
      </View>
    </View>
  );
}

type Touches = GestureResponderEvent['nativeEvent'];

function touchesOf(event: Touches) {
  return event.touches.length > 0 ? event.touches.slice(0, 2) : [event];
}

function from(middle: Point, touches: readonly { pageX: number; pageY: number }[]): Point[] {
  return touches.map(({ pageX, pageY }) => ({ x: pageX - middle.x, y: pageY - middle.y }));
}

const styles = StyleSheet.create({
  column: { alignSelf: 'stretch', alignItems: 'center' },
  // The picture takes no touches, so that their `locationX` and `locationY` always count from the window around it.
  picture: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  window: { overflow: 'hidden', borderWidth: 1, borderColor: C.line, backgroundColor: C.cardRaised },
});
