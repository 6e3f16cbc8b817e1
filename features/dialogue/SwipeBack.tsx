import { type ReactNode, useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { GestureDetector } from 'react-native-gesture-handler';
import Animated, { cancelAnimation, type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import { ChatEntranceContext } from '@/host/tabs/chatEntrance';
import { EdgeSwipeHold } from '@/host/tabs/edgeSwipeHold';
import { useEdgePull } from '@/host/tabs/useEdgePull';
import { keyboard } from '@/platform/input/keyboard';
import { dropPress } from '@/platform/input/sheetTouches';
import { watchLifecycle } from '@/platform/running/lifecycle';
import { useLatest } from '@/platform/running/useLatest';
import { GlassBackdrop } from '@/ui/glass/GlassBackdrop';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { screenAnimation } from '@/ui/motion/motion';
import { C } from '@/ui/tokens';
import { createDialogueSlide, type SlidePhase } from './dialogueSlide';

type Props = {
  /** Whether a swipe from the right edge can close the dialogue. */
  active: boolean;
  visible?: boolean;
  /** Whenever this number changes, the dialogue slides away. */
  backRequest?: number;
  /** The horizontal position of the dialogue: 0 when it is in view, minus its width when it is out of sight. */
  offset: SharedValue<number>;
  /** Called once the dialogue has slid away. */
  onBack: () => void;
  /** Called when a swipe is about to close the dialogue. If it returns true, the dialogue stays. */
  staysFor?: () => boolean;
  onPresentationReady?: (ready: boolean) => void;
  children: ReactNode;
};

/** The frame of the dialogue: it slides in from the left, and leaves the same way. */
export function SwipeBack(props: Props) {
  const { active, visible = active, backRequest = 0, offset, onPresentationReady, children } = props;
  const entering = useContext(ChatEntranceContext)?.active ?? false;
  const reduced = useReducedMotion();
  const [phase, setPhase] = useState<SlidePhase>('hidden');
  const [width, setWidth] = useState(0);
  const [held, setHeld] = useState(false);
  const latest = useLatest(() => ({ ...props, reduced }));

  const [slide] = useState(() =>
    createDialogueSlide(() => ({
      place(to) {
        cancelAnimation(offset);
        offset.set(to);
      },
      move: (to, duration, done) => screenAnimation(offset, to, latest().reduced ? 0 : duration, done),
      dismissKeyboard: keyboard.dismiss,
      onBack: () => latest().onBack(),
      staysFor: () => latest().staysFor?.() ?? false,
      onPhase: setPhase,
    })),
  );
  const dragging = phase === 'dragging';
  const pull = useEdgePull({
    enabled: dragging || (active && !held && (phase === 'shown' || phase === 'returning')),
    edge: 'right',
    width,
    begin() {
      dropPress();
      slide.grab();
    },
    move: slide.drag,
    end: slide.release,
  });

  useLayoutEffect(() => {
    if (visible) slide.show(entering);
    else slide.hide();
  }, [visible, entering, slide]);

  const asked = useRef(backRequest);
  useLayoutEffect(() => {
    if (asked.current === backRequest) return;
    asked.current = backRequest;
    slide.close();
  }, [backRequest, slide]);

  useEffect(() => watchLifecycle(slide.recover), [slide]);
  useEffect(() => {
    if (reduced) slide.recover();
  }, [reduced, slide]);

  const ready = visible && phase === 'shown' && !entering;
  useEffect(() => onPresentationReady?.(ready), [ready, onPresentationReady]);

  const place = useAnimatedStyle(() => ({ transform: [{ translateX: offset.get() }] }));
  return (
    <GestureDetector gesture={pull} touchAction="pan-y" userSelect={dragging ? 'none' : 'auto'}>
      <View
        style={styles.frame}
        onLayout={({ nativeEvent: { layout } }) => {
          slide.measure(layout.width);
          setWidth(layout.width);
        }}
      >
        <Animated.View renderToHardwareTextureAndroid style={[styles.surface, place]}>
          <GlassBackdrop />
          <EdgeSwipeHold value={setHeld}>{children}</EdgeSwipeHold>
        </Animated.View>
      </View>
    </GestureDetector>
  );
}

const styles = StyleSheet.create({
  frame: { flex: 1, overflow: 'hidden' },
  surface: { flex: 1, backgroundColor: C.paper },
});
