import { type Ref, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { Gesture } from 'react-native-gesture-handler';
import { cancelAnimation, type SharedValue, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { keyboard } from '@/platform/input/keyboard';
import { dropPress } from '@/platform/input/sheetTouches';
import { useLatest } from '@/platform/running/useLatest';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { timed } from '@/ui/motion/motion';
import { fullTravel } from './cardMotion';
import { paperSpring } from './cardSprings';
import type { CardDirection } from './cardSwipe';
import {
  committedSide,
  type DeckRules,
  followFinger,
  grabOffset,
  hasCard,
  lateSide,
  leaveTarget,
  type Side,
  TAP_SLOP,
} from './deckDrag';
import { lateSwipes } from './lateSwipes';

/** For buttons: `go` moves to a neighbouring card with the same animation as a swipe. */
export type DeckCommands = { go: (direction: CardDirection) => void };

/** The animated values by which all layers of a deck are placed. */
export type DeckMotion = {
  x: SharedValue<number>;
  y: SharedValue<number>;
  width: SharedValue<number>;
  /** Which neighbour is being revealed: the next card (1), the previous one (-1), or none (0). */
  rear: SharedValue<Side>;
};

type Options = {
  active: boolean;
  swipeEnabled: boolean;
  contentKey?: string;
  commands?: Ref<DeckCommands>;
  onDragStart?: () => void;
  onDragEnd?: () => void;
  onNavigate?: (direction: CardDirection) => void;
};

const LEAVE_DURATION = 190;

/**
 * Moves the cards of a deck: dragged by a finger, thrown off, or brought back. While a finger moves, all of this runs
 * on the animation thread.
 */
export function useDeckMotion(rules: DeckRules, options: Options) {
  const { active, swipeEnabled, contentKey, commands, onDragStart, onDragEnd, onNavigate } = options;
  const reduced = useReducedMotion();
  const duration = reduced ? 0 : LEAVE_DURATION;

  const x = useSharedValue(0);
  const y = useSharedValue(0);
  const width = useSharedValue(340);
  const rear = useSharedValue<Side>(0);
  const dragMode = useSharedValue<Side>(0);
  /** True from the moment a card begins to leave until `contentKey` changes, and while this deck isn't `active`. */
  const leaving = useSharedValue(false);
  /** Grows whenever other content is shown. A move that began before that doesn't call `onNavigate` any more. */
  const epochCounter = useRef(0);
  const epoch = useSharedValue(0);
  /** Grows with every movement. A card that has sprung back hides its neighbour only if no new movement has begun. */
  const settleToken = useSharedValue(0);
  const settleCount = useSharedValue(0);
  const origin = useSharedValue({ x: 0, y: 0 });
  const grab = useSharedValue({ x: 0, y: 0 });
  const beyondTap = useSharedValue(false);
  /** The finger has come down on a card that was already leaving, so its swipe is meant for the next card. */
  const late = useSharedValue(false);
  /**
   * The card has moved out of sight, but `onNavigate` waits until the finger of the `late` swipe is lifted: on a phone,
   * new content would cancel that swipe.
   */
  const awaitsFinger = useSharedValue(false);

  const nextEpoch = useLatest(() => {
    epochCounter.current += 1;
    epoch.set(epochCounter.current);
  });
  const endDrag = useLatest(() => onDragEnd?.());
  const reset = useLatest(() => {
    endDrag();
    nextEpoch();
    settleToken.set(settleToken.get() + 1);
    x.set(0);
    y.set(0);
    rear.set(0);
    dragMode.set(0);
    leaving.set(!active);
    awaitsFinger.set(false);
    if (active) late.set(false);
  });

  const beginDrag = useLatest(() => {
    onDragStart?.();
    keyboard.dismiss();
  });
  const dismissKeyboard = useLatest(keyboard.dismiss);
  const complete = useLatest((side: Side, token: number) => {
    if (token !== epochCounter.current) return;
    if (active && side !== 0 && hasCard(rules, side)) onNavigate?.(side);
    // `reset` brings the front card back if the neighbouring card was removed while the front card moved away.
    else reset();
  });

  const report = () => {
    'worklet';
    scheduleOnRN(complete, rear.get(), epoch.get());
  };
  const arrived = (finished?: boolean) => {
    'worklet';
    if (!finished) return;
    if (late.get()) awaitsFinger.set(true);
    else report();
  };

  const leave = useLatest((direction: CardDirection) => {
    settleToken.set(settleToken.get() + 1);
    leaving.set(true);
    rear.set(direction);
    lateSwipes.turnFrom();
    beginDrag();
    x.set(withTiming(-direction * fullTravel(width.get()), timed(duration), arrived));
  });
  const go = useLatest((direction: CardDirection) => {
    if (!leaving.get() && active && hasCard(rules, direction)) leave(direction);
  });
  useImperativeHandle(commands, () => ({ go }), [go]);

  const follow = useLatest((side: CardDirection) => {
    if (swipeEnabled && !rules.dragOnly && hasCard(rules, side)) leave(side);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new `contentKey` has to stop the move that is under way
  useLayoutEffect(() => {
    reset();
    if (active) lateSwipes.turnTo(follow);
    return nextEpoch;
  }, [contentKey, active, reset, follow, nextEpoch]);

  const wayOf = (absoluteX: number, absoluteY: number) => {
    'worklet';
    return { x: absoluteX - origin.get().x + grab.get().x, y: absoluteY - origin.get().y + grab.get().y };
  };
  const springBack = () => {
    'worklet';
    const token = settleToken.get() + 1;
    settleToken.set(token);
    settleCount.set(0);
    scheduleOnRN(endDrag);
    const settled = (finished?: boolean) => {
      'worklet';
      if (!finished || settleToken.get() !== token) return;
      settleCount.set(settleCount.get() + 1);
      if (settleCount.get() === 2) rear.set(0);
    };
    x.set(paperSpring(0, reduced, settled));
    y.set(paperSpring(0, reduced, settled));
  };

  const pan = (
    rules.scrollable
      ? Gesture.Pan().activeOffsetX([-12, 12]).failOffsetY([-12, 12])
      : // A trembling finger moves a little even when it taps, so a drag begins only beyond this distance.
        Gesture.Pan().minDistance(TAP_SLOP)
  )
    .withTestId('activity-deck-pan')
    // Enabled even while the deck isn't `active`: when another deck comes to the front, a finger may still be swiping
    // on this one. `lateSwipes` hands its swipe to the new deck.
    .enabled(swipeEnabled)
    .maxPointers(1)
    .onBegin((event) => {
      'worklet';
      late.set(leaving.get());
      origin.set({ x: event.absoluteX, y: event.absoluteY });
      grab.set({ x: 0, y: 0 });
      beyondTap.set(false);
      if (leaving.get()) return;
      const displaced = Math.abs(x.get()) + Math.abs(y.get()) > 1;
      dragMode.set(rules.stacked && displaced ? rear.get() : 0);
    })
    .onStart(() => {
      'worklet';
      if (leaving.get() || late.get()) return;
      settleToken.set(settleToken.get() + 1);
      cancelAnimation(x);
      cancelAnimation(y);
      grab.set(grabOffset(rules, dragMode.get(), x.get(), y.get()));
      scheduleOnRN(beginDrag);
    })
    .onUpdate((event) => {
      'worklet';
      if (leaving.get() || late.get()) return;
      const way = wayOf(event.absoluteX, event.absoluteY);
      const drag = followFinger(rules, dragMode.get(), rear.get(), way.x, way.y);
      dragMode.set(drag.mode);
      rear.set(drag.rear);
      x.set(drag.x);
      y.set(drag.y);
      if (!beyondTap.get() && Math.hypot(way.x, way.y) > TAP_SLOP) {
        // If the drag began on a link or a button, a browser would press it when the mouse button is released.
        beyondTap.set(true);
        scheduleOnRN(dropPress);
      }
    })
    .onEnd((event, ended) => {
      'worklet';
      const way = wayOf(event.absoluteX, event.absoluteY);
      if (late.get()) scheduleOnRN(lateSwipes.add, lateSide(rules, way.x, way.y, width.get(), ended));
      if (late.get() || leaving.get()) return;
      const side = ended ? committedSide(rules, dragMode.get(), way.x, way.y, width.get()) : 0;
      if (side === 0) {
        springBack();
        return;
      }
      leaving.set(true);
      rear.set(side);
      scheduleOnRN(lateSwipes.turnFrom);
      const speed = { x: event.velocityX / 1000, y: event.velocityY / 1000 };
      const target = leaveTarget(rules, side, way, speed, width.get());
      // An animation ends at once if its value is already at the target. So `arrived` is called for the axis on which
      // the card has the longer way to go.
      const sideways = Math.abs(target.x - x.get()) > Math.abs(target.y - y.get());
      x.set(withTiming(target.x, timed(duration), sideways ? arrived : undefined));
      y.set(withTiming(target.y, timed(duration), sideways ? undefined : arrived));
    })
    .onFinalize(() => {
      'worklet';
      late.set(false);
      if (!awaitsFinger.get()) return;
      awaitsFinger.set(false);
      report();
    });

  const tap = Gesture.Tap()
    .enabled(active)
    .maxDistance(TAP_SLOP)
    .onEnd((_event, tapped) => {
      'worklet';
      if (tapped) scheduleOnRN(dismissKeyboard);
    });

  const motion: DeckMotion = { x, y, width, rear };
  return { motion, gesture: Gesture.Simultaneous(pan, tap) };
}
