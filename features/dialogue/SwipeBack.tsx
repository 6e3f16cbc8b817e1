import { type ReactNode, useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { type GestureResponderEvent, PanResponder, StyleSheet, View } from 'react-native';
import Animated, { cancelAnimation, type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import { ChatEntranceContext } from '../../host/chatEntrance';
import { keyboard } from '../../platform/keyboard';
import { watchLifecycle } from '../../platform/lifecycle';
import { GlassBackdrop } from '../../ui/glass/GlassBackdrop';
import { useReducedMotion } from '../../ui/motion/MotionProvider';
import { screenAnimation } from '../../ui/motion/motion';
import { C } from '../../ui/tokens';
import { createDialogueSlide, type DialogueSlide } from './dialogueSlide';

type Props = {
  /** A swipe from the right edge may push the dialogue away. */
  active: boolean;
  visible?: boolean;
  /** Every other number asks the dialogue to leave. */
  backRequest?: number;
  /** Where the dialogue lies: 0 when it is in, minus its width when it is out. */
  offset: SharedValue<number>;
  /** It has left. */
  onBack: () => void;
  onPresentationReady?: (ready: boolean) => void;
  children: ReactNode;
};

/** The frame of the dialogue: it slides in from the left, and leaves the same way. */
export function SwipeBack(props: Props) {
  const { active, visible = active, backRequest = 0, offset, onPresentationReady, children } = props;
  const entering = useContext(ChatEntranceContext)?.active ?? false;
  const reduced = useReducedMotion();
  const [resting, setResting] = useState(false);
  const latest = useRef({ ...props, reduced });
  useLayoutEffect(() => {
    latest.current = { ...props, reduced };
  });

  const [slide] = useState(() =>
    createDialogueSlide(() => ({
      place(to) {
        cancelAnimation(offset);
        offset.value = to;
      },
      move: (to, duration, done) => screenAnimation(offset, to, latest.current.reduced ? 0 : duration, done),
      dismissKeyboard: keyboard.dismiss,
      onBack: () => latest.current.onBack(),
      onRest: setResting,
    })),
  );
  const frame = useRef<View>(null);
  const [responder] = useState(() => pushAway(slide, frame, () => latest.current.active));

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

  const ready = visible && resting && !entering;
  useEffect(() => onPresentationReady?.(ready), [ready, onPresentationReady]);

  const place = useAnimatedStyle(() => ({ transform: [{ translateX: offset.value }] }));
  return (
    <View
      {...responder.panHandlers}
      ref={frame}
      style={styles.frame}
      onLayout={({ nativeEvent }) => slide.measure(nativeEvent.layout.width)}
    >
      <Animated.View renderToHardwareTextureAndroid style={[styles.surface, place]}>
        <GlassBackdrop />
        {children}
      </Animated.View>
    </View>
  );
}

/** Follows a finger that came down at the right edge. */
function pushAway(slide: DialogueSlide, frame: React.RefObject<View | null>, active: () => boolean) {
  const start = { x: 0, y: 0 };
  let right = 0;
  const travel = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) =>
    [pageX - start.x, pageY - start.y] as const;
  return PanResponder.create({
    onStartShouldSetPanResponderCapture({ nativeEvent: { pageX, pageY } }) {
      start.x = pageX;
      start.y = pageY;
      frame.current?.measureInWindow((x, _y, width) => {
        slide.measure(width);
        right = x + width;
      });
      return false;
    },
    onMoveShouldSetPanResponderCapture: (event) => active() && slide.takes(right - start.x, ...travel(event)),
    onPanResponderGrant: slide.grab,
    onPanResponderMove: (event) => slide.drag(travel(event)[0]),
    onPanResponderRelease: (event, { vx }) => slide.release(...travel(event), vx),
    onPanResponderTerminate: slide.lose,
    onPanResponderTerminationRequest: () => false,
  });
}

const styles = StyleSheet.create({
  frame: { flex: 1, overflow: 'hidden' },
  surface: { flex: 1, backgroundColor: C.paper },
});
