/*
 * Shows a drawing in a full-screen modal window that fades in, and fades out before its owner is
 * told to close it. The close button, the window's close request and the browser's back share one
 * dismissal, while a window that is put away calls `onClose` directly, without a fade. Both fades
 * work on the same opacity value, and the function that stops the current one is kept in a ref.
 */
import { useContext, useEffect, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, { cancelAnimation, useAnimatedStyle, useSharedValue } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { Drawing } from '@/domain/base/common';
import { DrawingArtwork } from '@/media/drawing/DrawingArtwork';
import { drawingBackground } from '@/media/drawing/drawingFormat';
import { useLatest } from '@/platform/running/useLatest';
import { ModalWindow } from '@/platform/views/modalWindow';
import { CircleButton } from '@/ui/kit/CircleButton';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { screenAnimation } from '@/ui/motion/motion';
import { NoticeHost } from '@/ui/noticeHost/NoticeHost';
import { NoticeDepth } from '@/ui/notices/noticeContext';
import { BrowserBackDepth, useBrowserBack } from '@/ui/viewport/useBrowserBack';

const FADE = 160;

type Props = { paths: Drawing; onClose: () => void };

export function DrawingViewer({ paths, onClose }: Props) {
  const insets = useSafeAreaInsets();
  const noticeDepth = useContext(NoticeDepth);
  const reduced = useReducedMotion();
  const opacity = useSharedValue(reduced ? 1 : 0);
  const fade = useAnimatedStyle(() => ({ opacity: opacity.get() }));
  const closed = useLatest(onClose);
  // A ref and not state: a second press in the same render has to see the change at once.
  const closing = useRef(false);
  const stopFade = useRef<() => void>(undefined);

  useEffect(() => {
    stopFade.current = screenAnimation(opacity, 1, FADE);
    // Whichever fade is running at unmounting is stopped, since `dismiss` replaces the function in
    // the ref.
    return () => {
      stopFade.current?.();
      cancelAnimation(opacity);
    };
  }, [opacity]);

  function dismiss() {
    if (closing.current) return;
    closing.current = true;
    // The opening fade may still be running, and would pull the same value towards 1 while closing
    // pulls it towards 0.
    stopFade.current?.();
    // With reduced motion there is no fade to wait for, so the owner is told immediately.
    // Otherwise `closed` is handed to the fade.
    if (reduced) closed();
    else stopFade.current = screenAnimation(opacity, 0, FADE, closed);
  }
  // One level deeper than the surroundings, just as the notices below get a raised depth.
  useBrowserBack(true, dismiss, useContext(BrowserBackDepth) + 1);

  return (
    <ModalWindow onShow={() => {}} onRequestClose={dismiss} onPutAway={onClose}>
      <NoticeDepth value={noticeDepth + 1}>
        <Animated.View
          role="dialog"
          aria-modal
          aria-label="Просмотр рисунка"
          style={[styles.filling, { backgroundColor: drawingBackground(paths) }, fade]}
        >
          <View accessible role="img" aria-label="Рисунок" style={styles.filling}>
            <DrawingArtwork paths={paths} />
          </View>
          <View style={[styles.close, { top: Math.max(insets.top, 16), right: insets.right + 16 }]}>
            <CircleButton icon="x" size={44} label="Закрыть рисунок" onPress={dismiss} />
          </View>
          <NoticeHost priority={100 + noticeDepth} bottom={Math.max(insets.bottom, 16) + 8} />
        </Animated.View>
      </NoticeDepth>
    </ModalWindow>
  );
}

const styles = StyleSheet.create({
  filling: { flex: 1 },
  close: { position: 'absolute' },
});
