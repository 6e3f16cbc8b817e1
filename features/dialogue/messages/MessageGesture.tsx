import { type ReactNode, useEffect, useState } from 'react';
import { Dimensions, StyleSheet, View, type ViewProps } from 'react-native';
import Animated, {
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { MessageCoverContext } from '@/features/dialogue/cards/messageCover';
import { haptic } from '@/platform/input/haptic';
import { contextMenuProps, mouseUpProps } from '@/platform/input/messageField';
import { dropClick, dropPress } from '@/platform/input/sheetTouches';
import { useLatest } from '@/platform/running/useLatest';
import { Icon } from '@/ui/icons/Icon';
import { MessageHighlightContext, MessageTouchContext } from '@/ui/kit/messageHighlight';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { timed } from '@/ui/motion/motion';
import { C } from '@/ui/tokens';
import { createMessageTouches, type SwipeAction, type TouchedMessage } from './messageTouches';

type Props = Pick<ViewProps, 'onLayout' | 'style'> & {
  children: ReactNode;
  onReply: () => void;
  onMenu: () => void;
  /** Called with true when a finger comes down on the message, and with false when it has left. */
  onActive: (active: boolean) => void;
  highlight?: SharedValue<number>;
  /** Whether the message moves into its place as a new one. Counts only when it is first drawn. */
  animateArrival?: boolean;
};

/** Around every message: a hold or a swipe to the left opens its actions, a swipe to the right answers it. */
export function MessageGesture(props: Props) {
  const { children, onReply, onMenu, onActive, highlight, animateArrival = false } = props;
  const reduced = useReducedMotion();
  const [arrives] = useState(animateArrival && !reduced);
  const arrival = useSharedValue(arrives ? 0 : 1);
  const offset = useSharedValue(0);
  const touchLevel = useSharedValue(0);
  // The light that shows a touch is drawn only from the first touch on. It would slow down every row, and hardly any
  // message is ever touched.
  const [touched, setTouched] = useState(false);
  const [armed, setArmed] = useState<SwipeAction>();
  const [covered, setCovered] = useState(false);

  const message = useLatest(
    (): TouchedMessage => ({
      onReply,
      onMenu,
      onActive,
      haptic,
      light(lit) {
        if (lit) setTouched(true);
        touchLevel.set(withTiming(lit ? 1 : 0, timed(lit ? 55 : 150)));
      },
      drag(to, action) {
        offset.set(to);
        setArmed(action);
      },
      slideBack() {
        setArmed(undefined);
        offset.set(withTiming(0, timed(reduced ? 0 : 140)));
      },
    }),
  );
  const [touches] = useState(() => createMessageTouches(message));
  // Ends the touch also when the message is deleted under the finger. Otherwise the panel of its actions would wait for
  // ever for the finger to leave.
  useEffect(() => touches.finish, [touches]);
  useEffect(() => {
    if (arrives) arrival.set(withTiming(1, timed(180)));
  }, [arrives, arrival]);

  const place = useAnimatedStyle(() => ({
    opacity: arrival.get(),
    transform: [{ translateX: offset.get() }, { translateY: 6 * (1 - arrival.get()) }],
  }));
  return (
    <View
      {...(!covered && contextMenuProps(onMenu))}
      style={props.style}
      onLayout={props.onLayout}
      onStartShouldSetResponderCapture={({ nativeEvent }) => {
        if (!covered) touches.start(nativeEvent, Dimensions.get('window').width - nativeEvent.pageX);
        return false;
      }}
      onMoveShouldSetResponderCapture={({ nativeEvent }) => touches.claims(nativeEvent)}
      onResponderGrant={({ nativeEvent }) => {
        dropPress();
        touches.move(nativeEvent);
        // On a phone, this keeps scroll views from taking over the touch.
        return true;
      }}
      onResponderMove={({ nativeEvent }) => touches.move(nativeEvent)}
      onResponderRelease={({ nativeEvent }) => touches.release(nativeEvent)}
      onResponderTerminationRequest={() => false}
      onResponderTerminate={touches.finish}
      onTouchEnd={(event) => {
        touches.endHold(event.nativeEvent);
        // In a browser a click would follow, and hit the panel that has just opened under the finger.
        if (touches.menuShown() && event.cancelable) event.preventDefault();
      }}
      onTouchCancel={touches.finish}
      // Not `onPointerUp`: if a button disappears under a finger, the message beneath it hears only of a mouse.
      {...mouseUpProps((mouse) => {
        touches.endHold(mouse);
        // The click that follows a hold mustn't press a button in the message.
        if (touches.menuShown()) dropClick();
      })}
      onPointerLeave={touches.lose}
    >
      {armed && (
        <View style={[styles.marker, styles[armed]]}>
          <Icon
            name={armed === 'reply' ? 'corner-up-left' : 'more-horizontal'}
            size={17}
            color={C.sageDark}
          />
        </View>
      )}
      <Animated.View style={place}>
        <MessageHighlightContext value={highlight ?? null}>
          <MessageTouchContext value={touched ? touchLevel : null}>
            <MessageCoverContext value={setCovered}>{children}</MessageCoverContext>
          </MessageTouchContext>
        </MessageHighlightContext>
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  marker: {
    position: 'absolute',
    top: '50%',
    width: 32,
    height: 32,
    marginTop: -16,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 16,
    backgroundColor: C.orangeLight,
    pointerEvents: 'none',
  },
  reply: { left: 8 },
  menu: { right: 8 },
});
