/*
 * Shows a window with the current photo, its neighbours, a counter, a close button and an optional
 * footer. The component holds the shown index and the viewport, while `useAlbum` turns touches
 * into shared values that the animated styles read without a render. A finished page turn comes
 * back through `onTurn` as a new index, which is rendered and then told to the owner. The close
 * button, the back actions and the screen reader's escape go through `dismiss`, and `onClose`
 * follows when the closing animation has ended.
 */
import { type ReactNode, useContext, useEffect, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { haptic } from '@/platform/input/haptic';
import { keyboard } from '@/platform/input/keyboard';
import { useLatest } from '@/platform/running/useLatest';
import { LinearGradient } from '@/platform/screen/gradient';
import { ModalWindow } from '@/platform/views/modalWindow';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { SheetMenuContext } from '@/ui/menuContexts';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { NoticeHost } from '@/ui/noticeHost/NoticeHost';
import { NoticeDepth } from '@/ui/notices/noticeContext';
import { GestureRoot } from '@/ui/sheet/GestureRoot';
import { dispatchAndroidBack } from '@/ui/viewport/backRegistry';
import { BrowserBackDepth, useBrowserBack } from '@/ui/viewport/useBrowserBack';
import { AlbumPhoto } from './AlbumPhoto';
import { AlbumTouchArea } from './AlbumTouchArea';
import type { PhotoOrigin, Size } from './photoGeometry';
import { useAlbum } from './useAlbum';
import type { AlbumItem } from './useAlbumItem';

export type { AlbumItem, PhotoOrigin };

type Props = {
  /** At least one. */
  values: readonly AlbumItem[];
  /**
   * Read at mount only, so a later change doesn't turn the page. A value outside the album is
   * clamped to its nearest end.
   */
  initialIndex?: number;
  /** Called once, when the viewer has left the screen. Its owner then unmounts it. */
  onClose: () => void;
  /** The thumbnail to grow from, as `measurePhotoOrigin` finds it. */
  initialOrigin?: PhotoOrigin | null;
  /**
   * Without it the shade is left out too, and notices sit 8 above the bottom margin instead of 76.
   */
  footer?: ReactNode;
  /** Called at the opening, too. */
  onIndexChange?: (index: number) => void;
};

/** Photos and drawings on the whole screen, one at a time. It is open for as long as it is mounted. */
export function PhotoViewer({
  values,
  initialIndex = 0,
  onClose,
  initialOrigin,
  footer,
  onIndexChange,
}: Props) {
  const count = values.length;
  const [wanted, onTurn] = useState(initialIndex);
  // `values` may get shorter while the viewer is open.
  const index = Math.max(0, Math.min(count - 1, wanted));
  // Setting state while rendering makes React render again before it paints, and then the two are
  // equal, so this doesn't repeat. If five values shrink to three while 4 is shown, `index`
  // becomes 2. It is stored, so a list that grows again doesn't jump back to 4.
  if (index !== wanted) onTurn(index);
  const window = useWindowDimensions();
  // The window's size serves until `onLayout` reports the size the viewer really got.
  const [viewport, setViewport] = useState<Size>({ width: window.width, height: window.height });
  const album = useAlbum({ index, count, viewport, onTurn, onClose });
  const { dismiss } = album.touches;

  // `void` drops what the owner's callback returns, because the effect below would take a returned
  // value for its cleanup.
  const tellIndex = useLatest((shown: number) => void onIndexChange?.(shown));
  useEffect(() => tellIndex(index), [tellIndex, index]);

  const backDepth = useContext(BrowserBackDepth);
  const noticeDepth = useContext(NoticeDepth);
  // The viewer takes one level more than its surroundings and hands its footer two more, so
  // whatever the footer opens gets a higher number than the viewer itself.
  useBrowserBack(true, dismiss, backDepth + 1);

  const { opacity, backdrop, controls, pull } = album.values;
  const { height } = viewport;
  // Changes only when the viewer closes by fading. A photo swiped away moves `pull` instead.
  const whole = useAnimatedStyle(() => ({ opacity: opacity.get() }));
  // Thins out over the whole height: pulled by 200 of 800, the black is at 0.75.
  const black = useAnimatedStyle(() => ({ opacity: backdrop.get() * fading(pull.get(), height) }));
  // Fades over 64 points, long before the backdrop: at a height of 800 the controls are gone while
  // the black is still at 0.92.
  const chrome = useAnimatedStyle(() => ({
    opacity: backdrop.get() * controls.get() * fading(pull.get(), 64),
  }));

  const insets = useSafeAreaInsets();
  const bottom = Math.max(insets.bottom, 16);
  // The footer's shade takes these margins back with negative offsets, so that it reaches the
  // edges of the screen.
  const beside = { left: insets.left + 16, right: insets.right + 16 };
  // Only the shown page and its neighbours are rendered, since a finger can't reach any other.
  const pages = [index - 1, index, index + 1].flatMap((at) => {
    // At either end a neighbour is `undefined` and gets no page: index 0 of 3 leaves pages 0 and
    // 1. `at` is also the key, so a page that is still in range after a turn keeps its component
    // and needn't load again.
    const value = values[at];
    return value === undefined ? [] : { at, value };
  });
  return (
    <ModalWindow
      onShow={album.shown}
      onPutAway={onClose}
      onRequestClose={() => {
        // Whatever has registered for the back button goes first, and the viewer closes only when
        // that call returns false.
        if (!dispatchAndroidBack(keyboard)) dismiss();
      }}
    >
      <GestureRoot>
        <Animated.View
          role="dialog"
          aria-modal
          aria-label="Фото"
          onLayout={({ nativeEvent: { layout } }) => {
            const changed = layout.width !== viewport.width || layout.height !== viewport.height;
            // An empty layout is ignored, because drags are divided by the viewport's width and
            // the backdrop's fading by its height. A changed size also makes `useAlbum` end the
            // gesture and the zoom.
            if (changed && layout.width > 0 && layout.height > 0) {
              setViewport({ width: layout.width, height: layout.height });
            }
          }}
          style={[styles.viewer, whole]}
        >
          <Animated.View style={[styles.backdrop, black]} />
          <AlbumTouchArea touches={album.touches}>
            {pages.map(({ at, value }) => (
              <AlbumPhoto
                key={at}
                value={value}
                index={at}
                count={count}
                active={at === index}
                viewport={viewport}
                motion={album.values}
                initialOrigin={initialOrigin}
                onReady={album.ready}
                onSize={album.measured}
              />
            ))}
          </AlbumTouchArea>
          <Animated.View style={[styles.bar, { top: insets.top + 10, ...beside }, chrome]}>
            <ViewerControls counter={`${index + 1} / ${count}`} onClose={dismiss} />
          </Animated.View>
          {footer ? (
            <Animated.View style={[styles.footer, { bottom, ...beside }, chrome]}>
              {/* Darkens the picture behind the footer: a screenshot reaches down to it, and is often white. */}
              <LinearGradient
                colors={['#00000000', '#000000B3', '#000000D9']}
                locations={[0, 0.4, 1]}
                style={[styles.shade, { bottom: -bottom, left: -beside.left, right: -beside.right }]}
              />
              <NoticeDepth value={noticeDepth + 1}>
                <BrowserBackDepth value={backDepth + 2}>
                  <SheetMenuContext value={false}>{footer}</SheetMenuContext>
                </BrowserBackDepth>
              </NoticeDepth>
            </Animated.View>
          ) : null}
          <NoticeHost priority={100 + noticeDepth} bottom={bottom + (footer ? 76 : 8)} />
        </Animated.View>
      </GestureRoot>
    </ModalWindow>
  );
}

/** The opacity of what fades as a photo is pulled up or down: 1 at rest, and 0 once `pull` has reached `distance`. */
function fading(pull: number, distance: number): number {
  'worklet';
  // The sign is dropped, so up and down fade alike. Without the lower limit a pull of 96 over a
  // distance of 64 would give -0.5.
  return Math.max(0, 1 - Math.abs(pull) / distance);
}

/**
 * Returns a fragment, so that the row in `styles.bar` pushes the counter and the button to its two
 * ends. Tabular digits keep the counter steady when one digit replaces another.
 */
function ViewerControls({ counter, onClose }: { counter: string; onClose: () => void }) {
  return (
    <>
      <View style={styles.counter}>
        <Txt size={13} color="#FFFFFF" aria-live="polite" style={styles.digits}>
          {counter}
        </Txt>
      </View>
      <MotionPressable
        role="button"
        aria-label="Закрыть фото"
        onPress={() => {
          haptic();
          onClose();
        }}
        style={styles.close}
      >
        <Icon name="x" size={21} color="#FFFFFF" />
      </MotionPressable>
    </>
  );
}

const CONTROL_FILL = '#202024';

/**
 * `backdrop` and `shade` take no touches, so they don't block what lies around them.
 */
const styles = StyleSheet.create({
  viewer: { flex: 1 },
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: '#000000', pointerEvents: 'none' },
  bar: {
    position: 'absolute',
    height: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
  },
  counter: { paddingHorizontal: 14, paddingVertical: 7, borderRadius: 18, backgroundColor: CONTROL_FILL },
  digits: { fontVariant: ['tabular-nums'] },
  close: {
    width: 44,
    height: 44,
    borderRadius: 22,
    borderWidth: 1,
    borderColor: 'rgba(255,255,255,.14)',
    backgroundColor: CONTROL_FILL,
    alignItems: 'center',
    justifyContent: 'center',
  },
  footer: { position: 'absolute' },
  shade: { position: 'absolute', top: -40, pointerEvents: 'none' },
});
